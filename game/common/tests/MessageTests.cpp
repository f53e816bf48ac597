/*
 * Checks that hint messages appear, fade out by themselves, hand their objects on to later
 * messages and fit their width to their text. Each test writes JSON templates, instantiates
 * "templates/all" and spawns messages through its MessagesManager. The messages become children of
 * the same object, so the tests read texts, active states and widths from there.
 */
#include "game/common/Messages.h"

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Text.h"

namespace Entities::Global {
namespace {

TEST(Messages, AppearTogetherAndDisappearAutomatically) {
    Engine::ContentFolder content;
    content.Write("templates/hint.json", R"({"name": "Hint", "components": ["RectTransform", "Text", "CanvasGroup",
        {"$type": "TweenAnimationController", "segments": [{"$type": "ObjectTweenSegment", "target": "#Hint:CanvasGroup",
            "action": {"$type": "CanvasGroupFadeTweenAction", "to": 0, "duration": 0.5}}]},
        {"$type": "MessageController", "titleText": "#Hint", "tweenAnimation": "#Hint"}]})");
    content.Write("templates/all.json",
                  R"({"name": "All", "components": ["RectTransform", "Canvas", {"$type": "MessagesManager", "hintPrefab": "templates/hint"}],
        "children": [{"name": "Here", "components": ["RectTransform"]}]})");
    Engine::Application application;
    Engine::StageObject& all = Engine::Instantiate(Engine::Assets::GetTemplate("templates/all"));
    auto& messages = *all.GetComponent<MessagesManager>();
    auto shown = [&] {
        std::string texts;
        // The "Here" child has no Text and is passed over, so only messages count, in child order.
        for (const auto& child : all.Children()) {
            auto* text = child->GetComponent<Engine::Text>();
            if (text && child->IsActive()) texts += std::string(text->GetText()) + " ";
        }
        return texts;
    };
    auto pass = [&](int frames) {
        while (frames-- > 0) application.Frame(0.1);
    };
    const Engine::StageObject& here = *all.Children().front();
    messages.SpawnHintPopupMessage({.Title = "soon", .Delay = 1}, here);
    messages.SpawnHintPopupMessage({.Title = "now"}, here);
    // Both messages are active from the start: the delay of 1 holds back the end of "soon", not
    // its appearance. The fade lasts 0.5 seconds, so "now" is gone at 0.7, and "soon", due at
    // about 1.5, is gone at 1.9.
    pass(3);
    EXPECT_EQ(shown(), "soon now ");
    pass(4);
    EXPECT_EQ(shown(), "soon ");
    pass(12);
    EXPECT_EQ(shown(), "");
    // An unchanged number of children shows that "again" took over an object of an earlier
    // message.
    std::size_t count = all.Children().size();
    messages.SpawnHintPopupMessage({.Title = "again"}, here);
    EXPECT_EQ(shown(), "again ");
    EXPECT_EQ(all.Children().size(), count) << "Message objects are reused";
}

TEST(Messages, FitTheirWidthToTheText) {
    Engine::ContentFolder content;
    content.Write("templates/hint.json", R"({"name": "Hint", "components": ["RectTransform",
        {"$type": "MessageController", "titleText": "#Hint/Body/Text", "body": "#Hint/Body"}],
        "children": [{"name": "Body", "components": ["RectTransform", {"$type": "HorizontalLayoutGroup", "padding": {"left": 30, "right": 30}}],
                      "children": [{"name": "Text", "components": [{"$type": "Text", "wraps": false}]}]}]})");
    content.Write("templates/all.json", R"({"name": "All", "components": [{"$type": "RectTransform", "size": [1000, 1000]},
        {"$type": "MessagesManager", "hintPrefab": "templates/hint"}], "children": [{"name": "Here", "components": ["RectTransform"]}]})");
    Engine::Application application;
    Engine::StageObject& all = Engine::Instantiate(Engine::Assets::GetTemplate("templates/all"));
    auto widthOf = [&](std::string text) {
        all.GetComponent<MessagesManager>()->SpawnHintPopupMessage({.Title = std::move(text)}, *all.Children().front());
        // No frame runs between spawning and measuring, so the width must be right at once. The
        // new message is expected as the last child.
        return Engine::RectTransform::Of(*all.Children().back()).Size().x;
    };
    float brief = widthOf("No");
    // The padding alone takes 30 + 30 = 60.
    EXPECT_GT(brief, 60);
    EXPECT_GT(widthOf("Nobody has ever come back from there"), brief * 2);
    // The width must stay below the parent's 1000, although the template turns wrapping off.
    EXPECT_LT(widthOf(std::string(500, 'o')), 1000);
}

}  // namespace
}  // namespace Entities::Global
