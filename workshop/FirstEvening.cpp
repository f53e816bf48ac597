#include "workshop/FirstEvening.h"

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/objects/Scene.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScreenDrawing.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/tutorials/TutorialController.h"
#include "framework/ui/tutorials/TutorialUtils.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "workshop/LongFrames.h"
#include "workshop/Pictures.h"
#include "workshop/Touchables.h"

namespace App {

using namespace Engine;
using Orvo::Core::AGame;

constexpr double ReactionTime = 1.2;

Task<> FirstEvening::SwipeSideways(Vector2 from) {
    Input::TouchDown(1, from);
    for (int i = 0; i < 45; ++i) {
        co_await NextFrame();
        Input::TouchMove(1, {from.x + Screen::Size().x * 0.3f * std::sin(static_cast<float>(i) / 45 * 6.28f), from.y});
    }
    Input::TouchUp(1);
}

bool FirstEvening::FollowHand() {
    auto* tutorials = AGame::Service<Orvo::Tutorials::TutorialsManager>();
    auto* lesson = tutorials ? tutorials->TutorialInstance() : nullptr;
    auto* step = lesson && !lesson->IsCurrentStepFinished() ? lesson->CurrentStep() : nullptr;
    if (step && step->StepType == Orvo::Tutorials::TutorialStepType::TapToContinue) {
        Log::Info("The player has read it and continues");
        Input::Tap(Screen::Size() / 2.f);
        return true;
    }
    auto* target = step && step->HandTarget ? step->HandTarget->GetValue() : nullptr;
    auto area = target && target->IsActiveInHierarchy() ? Orvo::Tutorials::TutorialUtils::GetScreenRect(*target) : std::nullopt;
    if (!area || lesson->IsCovered()) return false;
    if (step->HandGesture == Orvo::Tutorials::HandGesture::Swipe) {
        SwipeSideways(area->Center());
        return true;
    }
    Log::Info("The player follows the hand to " + target->Name());
    Input::Tap(area->Center());
    return true;
}

// Touches the first available button of the list `calls`. Returns false if there is none. After every second night, it skips "Next", so that the
// player returns home.
bool FirstEvening::TouchNextButton() {
    static constexpr std::string_view calls[] = {"Accept",    "Yes",     "Card(Clone)", "Buy",   "Magic",   "Take",           "Continue",
                                                 "Claim all", "Upgrade", "Next",        "Leave", "Go",      "Ability(Clone)", "Done",
                                                 "Later",     "Close",   "Play",        "Back",  "Frontier"};
    Touchables touchables = FindTouchables();
    // Begins after the last touched place, so that buttons with the same name are touched one after another.
    auto last = std::ranges::find(touchables, _lastPlace, &Touchables::value_type::second);
    if (last != touchables.end()) std::ranges::rotate(touchables, last + 1);
    for (std::string_view call : calls) {
        if (call == "Next" && _nights % 2 == 0) continue;
        if (call == "Magic" && _nights == _nightWithoutGems) continue;
        std::optional<Vector2> place = PlaceOf(call, touchables);
        if (!place) continue;
        _timesInARow = call == _lastCall ? _timesInARow + 1 : 1;
        _lastCall = call;
        if (_timesInARow > 3) {  // the button doesn't respond any more
            if (call == "Buy") _nightWithoutGems = _nights;
            continue;
        }
        if (call == "Next" || call == "Leave") ++_nights;
        Log::Info(fmt::format("The player touches {}", call));
        Input::Tap(*place);
        _lastPlace = *place;
        return true;
    }
    _timesInARow = 0;  // there is no other button, so tries the same ones again
    return false;
}

Task<> FirstEvening::Play(FirstEvening& self) {
    while (Time::UnscaledNow() < self._seconds) {
        co_await UnscaledSeconds(ReactionTime);
        bool followsHand = false;
        LongFrames::RunUncounted([&] { followsHand = self.FollowHand(); });
        if (followsHand || self.TouchNextButton() || !Scene::Find("Level")) continue;
        co_await self.SwipeSideways(Screen::Size() * Vector2(0.5f, 0.25f));
    }
    Application::Quit();
}

Task<> FirstEvening::TakePictures(FirstEvening& self) {
    for (int count = 1;; ++count) {
        co_await UnscaledSeconds(1.8);
        TakeScreenshot();  // some images are only rendered after they were drawn for the first time, so the next picture contains them
        co_await UnscaledSeconds(0.2);
        SavePicture(self._picture, count, 3);
    }
}

}  // namespace App
