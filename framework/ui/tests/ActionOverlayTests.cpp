/*
 * Tests how the progress of running operations reaches the overlay on the screen. The fixture
 * builds an overlay from JSON on request, with fades of half a second. The tests set and clear
 * entries through the mediator and check the text, the visibility and the opacity. The mediator
 * belongs to the fixture, so operations can also be reported before there is an overlay.
 */
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Text.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/overlay/TweenActionOverlay.h"

namespace Orvo::ActionProgressOverlay {
namespace {

namespace Safe = ActionProgressMediatorExtensions;

struct ActionOverlayTest : TemplateTest {
    ActionOverlayTest() { Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>(); }
    // With isSeen false, the overlay still receives entries but stays hidden.
    TweenActionOverlay& MakeOverlay(bool isSeen) {
        auto fade = [](int to) {
            // Doubled braces are literal ones for fmt; the single pair takes the target opacity.
            return fmt::format(R"({{"segments": [{{"$type": "ObjectTweenSegment", "target": "#Overlay:CanvasGroup",
                "action": {{"$type": "CanvasGroupFadeTweenAction", "to": {}, "duration": 0.5}}}}]}})",
                               to);
        };
        overlay = &Make(fmt::format(R"({{"name": "Overlay", "components": ["RectTransform", "CanvasGroup", "Text", {{"$type": "TweenActionOverlay",
            "progressText": "#Overlay", "showProgressInProduction": {}, "showAnimation": {}, "hideAnimation": {}}}]}})",
                                    isSeen, fade(1), fade(0)));
        return Get<TweenActionOverlay>(*overlay);
    }
    float Alpha() { return Get<Engine::CanvasGroup>(*overlay).Alpha(); }
    std::string Text() { return Get<Engine::Text>(*overlay).GetText(); }

    Engine::StageObject* overlay = nullptr;
    TweenActionOverlayMediator mediator;
};

TEST_F(ActionOverlayTest, ListsRunningOperationsAndHidesAfterTheLast) {
    TweenActionOverlay& service = MakeOverlay(true);
    EXPECT_EQ(Alpha(), 0);
    auto signIn = Safe::SafeSet(&mediator, "SignIn", "Signing in...");
    // The percentage is cut off, not rounded: 0.999 has to appear as 99%, not as 100%.
    auto report = Safe::SafeSet(&mediator, "Report", 0.999f);
    EXPECT_EQ(Safe::SafeSet(&mediator, "SignIn", 0.5f), signIn) << "One line for each operation";
    EXPECT_EQ(Text(), "Signing in... (50%)\nReport (99%)\n");
    // Two frames of half a second leave room for the whole fade.
    application.Frame(0.5);
    application.Frame(0.5);
    EXPECT_EQ(Alpha(), 1);

    signIn->Dispose();
    // A second Dispose must change nothing; the line of the other operation has to stay.
    signIn->Dispose();
    EXPECT_EQ(Text(), "Report (99%)\n");
    Safe::SafeClear(&mediator, "Unknown");
    Safe::SafeClear(&mediator, "Report");
    EXPECT_FALSE(service.CurrentState());
    EXPECT_TRUE(service.IsVisible()) << "It fades";
    // The second argument skips the fade, so the overlay is gone without another frame.
    service.SetStateAsync(false, true);
    EXPECT_FALSE(service.IsVisible());
    EXPECT_EQ(Alpha(), 0);
}

TEST_F(ActionOverlayTest, OperationsWorkWithoutAnOverlay) {
    // Both a mediator without an overlay and a null mediator must return an entry that can be
    // used, so that operations needn't check for either.
    for (AActionProgressOverlayMediator* none :
         {static_cast<AActionProgressOverlayMediator*>(&mediator), static_cast<AActionProgressOverlayMediator*>(nullptr)}) {
        auto entry = Safe::SafeSet(none, "SignIn", 0.5f, "Signing in...");
        entry->SetProgress(1);
        entry->Dispose();
        Safe::SafeClear(none, "SignIn");
    }
    TweenActionOverlay& hidden = MakeOverlay(false);
    Safe::SafeSet(&mediator, "SignIn");
    EXPECT_EQ(hidden.Entries().size(), 1u);
    EXPECT_FALSE(hidden.IsVisible());
}

}  // namespace
}  // namespace Orvo::ActionProgressOverlay
