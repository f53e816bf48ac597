/*
 * Checks the toasts of the notification manager: how many are shown at once, where they stand, how
 * they flash and what they say. Notifications reach the manager by direct calls, through the
 * service that the game hands out, or as events. Once the manager is initialized with the
 * sequencer, the tests move time on in steps and read texts and positions back from the stage
 * objects. Toast objects are used again, so their order in the hierarchy need not be the order in
 * which notifications arrived.
 */
#include "engine/Time.h"
#include "engine/draw/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/scheduling/sequencer/Sequencer.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/toasts/AInGameNotificationController.h"
#include "framework/ui/widgets/toasts/InGameNotificationManager.h"

namespace Orvo::CustomUI::InGameNotifications {
namespace {

using Localization::ConditionalLocalizedString;

class ToastTest : public TemplateTest {
protected:
    ToastTest() {
        // The game has to exist before the manager is created, so that the manager can be found as
        // a service of the game.
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        // The animation fades the icon for one second, and the times in the tests are chosen
        // around that length.
        content.Write("templates/toast.json", R"({"name": "Toast", "components": [
            {"$type": "RectTransform", "size": [400, 80], "anchorMin": [0.5, 1], "anchorMax": [0.5, 1]}, {"$type": "InGameNotificationController", "view": "#Toast", "flash": "#Toast/Flash", "animation": {
                "segments": [{"$type": "ObjectTweenSegment", "target": "#Toast/Icon:Image", "action": {"$type": "GraphicFadeTweenAction", "to": 1, "duration": 1}}]}},
            {"$type": "InGameNotificationView", "icon": "#Toast/Icon", "titleText": "#Toast/Title", "descriptionText": "#Toast/Description", "infoText": "#Toast/Info"}],
            "children": [{"name": "Icon", "components": ["RectTransform", "Image"]}, {"name": "Flash", "components": ["RectTransform", "Image"]}, {"name": "Title", "components": ["RectTransform", "Text"]},
                {"name": "Description", "components": ["RectTransform", "Text"]}, {"name": "Info", "components": ["RectTransform", "Text"]}]})");
        toasts = &Make(R"({"name": "Toasts", "components": [{"$type": "RectTransform", "size": [400, 1000]},
            {"$type": "InGameNotificationManager", "regInGlobalManager": true, "notificationPrefab": "templates/toast"}]})");
        manager = &Get<InGameNotificationManager>(*toasts);
    }
    // Updates the sequencer and then runs a frame. The tiny default time lets queued actions
    // proceed while the animations hardly advance.
    void Step(int times = 1, double seconds = 0.001) {
        for (int i = 0; i < times; ++i) {
            sequencer.OnUpdate();
            application.Frame(seconds);
        }
    }
    // Returns the title, description and info of each toast, from the top of the hierarchy.
    std::vector<std::string> Texts() {
        std::vector<std::string> texts;
        for (const auto& toast : toasts->Children()) {
            std::string& text = texts.emplace_back();
            for (std::string_view line : {"Title", "Description", "Info"}) {
                // Lines that are switched off are left out, and each shown one ends with a dot. A
                // title "Victory" with the info "You did it" gives "Victory.You did it."
                if (toast->FindChild(line)->IsActive()) text += Get<Engine::Text>(*toast, line).GetText() + ".";
            }
        }
        return texts;
    }
    // Positions are cut to whole numbers towards zero, so -66.7 would count as -66. Toasts are 80
    // high and stand 90 apart, which gives 0, -90 and -180.
    std::vector<int> Places() {
        std::vector<int> places;
        for (const auto& toast : toasts->Children()) places.push_back(static_cast<int>(Get<Engine::RectTransform>(*toast).AnchoredPosition().y));
        return places;
    }

    SequenceActions::Sequencer sequencer;
    Engine::StageObject* toasts = nullptr;
    InGameNotificationManager* manager = nullptr;
};

TEST_F(ToastTest, ShowsThreeToastsAndQueuesTheOthers) {
    auto* service = Core::AGame::Service<IInGameNotificationManager>();
    ASSERT_TRUE(service);
    for (int i = 0; i < 5; ++i) service->ShowNotification(std::make_unique<InGameInfoNotification>(ConditionalLocalizedString(std::to_string(i))));
    EXPECT_TRUE(Texts().empty()) << "Nothing moves them yet";
    // The notifications sent before this call are kept, and the first three appear at once.
    manager->Initialize(sequencer);
    EXPECT_EQ(Texts(), (std::vector<std::string>{"0.", "1.", "2."}));
    EXPECT_EQ(Places(), (std::vector{0, -90, -180}));

    Step();
    Step(1, 1);
    EXPECT_EQ(toasts->Children().size(), 3u) << "They are used again";
    // The new texts go into the objects of toasts 0 and 1, which come first in the hierarchy,
    // while toast 2 keeps its place at the end.
    EXPECT_EQ(Texts(), (std::vector<std::string>{"3.", "4.", "2."}));
}

TEST_F(ToastTest, EachToastFlashesWhenItAppearsEvenInAPausedBattle) {
    manager->Initialize(sequencer);
    // The last round has a time scale of 0, where the flash must still end. Each round after the
    // first also shows that a used toast flashes again.
    for (double timeScale : {1, 1, 0}) {
        Engine::Time::SetScale(timeScale);
        manager->ShowNotification(std::make_unique<InGameInfoNotification>(ConditionalLocalizedString("Saved")));
        auto& flash = Get<Engine::Image>(*toasts->Children().at(0), "Flash");
        EXPECT_TRUE(flash.IsEnabled());
        EXPECT_EQ(flash.GetColor().a, 1);
        Step();
        // Together with the step before, 1.401 seconds pass, more than the one second of the
        // animation.
        Step(2, 0.7);
        EXPECT_FALSE(flash.IsEnabled());
    }
    EXPECT_EQ(toasts->Children().size(), 1u);
}

TEST_F(ToastTest, RemainingToastsMoveUpWhenAToastIsHidden) {
    manager->Initialize(sequencer);
    auto show = [&] { manager->ShowNotification(std::make_unique<InGameInfoNotification>(ConditionalLocalizedString("Saved"))); };
    show();
    Step();
    // Gives the first toast a lead of half a second, so that it ends while the second is still
    // shown.
    application.Frame(0.5);
    show();
    Step();
    Step(1, 0.5);
    // The first toast has now had 1.002 seconds and is over, but the second has had only 0.501 and
    // has not moved yet.
    EXPECT_EQ(Places(), (std::vector{0, -90}));
    Step(4);
    // The second toast moves up gradually, from -90 to -66 in four steps. The first still counts
    // here with its place 0, because its object remains.
    EXPECT_EQ(Places(), (std::vector{0, -66})) << "The first one only waits to be used again";
    Step(20);
    EXPECT_EQ(Places(), (std::vector{0, 0}));
}

TEST_F(ToastTest, EventsShowToasts) {
    content.Write("texts/en.json", R"({"News": {"Title": "{who} won", "Text": "Beat {who}!"}})");
    manager->Initialize(sequencer);
    Core::EventAggregator events;
    // Registering without an aggregator must be harmless and must not prevent the real
    // registration that follows.
    manager->RegisterListeners(nullptr);
    manager->RegisterListeners(&events);
    Engine::Color red{1, 0, 0, 1};
    events.Trigger(CustomNotificationEvent{.InfoText = "Saved", .Icon = &Engine::Texture::Create(1, 1)});
    events.Trigger(CustomNotificationEvent{.InfoText = "You did it", .TitleText = "Victory", .TitleColor = red});
    Localization::LocalizeParam who{"who", ConditionalLocalizedString("Ann")};
    // The keys follow the nesting of the JSON, and {who} is filled in: "{who} won" becomes "Ann
    // won".
    events.Trigger(CustomLocalizedNotificationEvent{.InfoText = "News/Text", .LocalizeParams = {who}, .TitleText = "News/Title"});
    EXPECT_EQ(Texts(), (std::vector<std::string>{"Saved.", "Victory.You did it.", "Ann won.Beat Ann!."}));
    EXPECT_TRUE(Get<Engine::Image>(*toasts->Children()[0], "Icon").IsEnabled());
    // The second event has no icon, so the image of its toast must be off.
    EXPECT_FALSE(Get<Engine::Image>(*toasts->Children()[1], "Icon").IsEnabled());
    EXPECT_EQ(Get<Engine::Text>(*toasts->Children()[1], "Title").GetColor(), red);
    manager->UnRegisterListeners(&events);
    EXPECT_EQ(events.GetNumberOfHandlers(), 0);
}

}  // namespace
}  // namespace Orvo::CustomUI::InGameNotifications
