/*
 * Changes variables, settings and services of the running game so that it can be played without
 * the introduction, tutorials and windows that interrupt. Each function looks up what it needs
 * when it is called, and skips whatever isn't available. SkipTutorials is a task that ends by
 * running CloseAutomaticWindows, which can also be awaited alone.
 */
#include "workshop/Shortcuts.h"

#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/AGame.h"
#include "framework/saving/variables/Variables.h"
#include "framework/scheduling/sequencer/Sequencer.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/ui/features/FeatureUnlockOverlay.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/draft/abilities/ActiveAbilities.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/units/IEquippedSkins.h"

namespace App {

using Orvo::Core::AGame;
using Orvo::View::WindowManager;

void StartAtHome() {
    if (auto* startsAtHome = Engine::Assets::Load<Orvo::DataStructures::BoolVariable>("data/variables/startsAtHome")) startsAtHome->SetValue(true);
}

void AllowAutoPlay() {
    if (auto* autoPlay = Engine::Assets::Load<Entities::Level::AutoPlayConfig>("data/boot/autoPlay")) autoPlay->AvailabilityRequirement = nullptr;
}

void ActivateAbilitiesAutomatically() {
    auto* skins = AGame::Service<Entities::Level::IEquippedSkins>();
    if (!skins) return;
    for (auto* ability : skins->ActiveAbilities()) {
        // Abilities that are already automatic are left alone, so repeated calls are harmless and
        // can pick up new abilities.
        if (ability && !ability->IsAutoActive()) ability->SetAutoActive(true);
    }
}

Engine::Task<> SkipTutorials() {
    co_await Engine::UnscaledSeconds(1);  // by then, all windows that open automatically at the start are open
    if (auto* tutorials = AGame::Service<Orvo::Tutorials::TutorialsManager>()) tutorials->SkipAllTutorials();
    // The overlay is turned off and the flag is set before the features are reevaluated, so that
    // the reevaluation already finds both changes.
    if (auto* unlocks = AGame::Service<Entities::Features::FeatureUnlockOverlay>()) unlocks->SetEnabled(false);
    // Marks the first night as played.
    if (auto* firstNight = Engine::Assets::Load<Orvo::Tutorials::TutorialFlag>("data/tutorials/flags/firstNight")) firstNight->SetIsCompleted(true);
    Entities::Features::FeatureDefinitionsProvider::ReevaluateAllFeatures();
    co_await CloseAutomaticWindows();
}

Engine::Task<> CloseAutomaticWindows() {
    constexpr double longestPause = 1;  // the longest pause in seconds before another window opens automatically
    // `last` is the last time at which something was open or playing. If the last window is closed
    // after 0.4 seconds, the task ends after about 1.4 seconds. Unscaled time lets the wait go on
    // while the game is paused or runs faster.
    for (double last = Engine::Time::UnscaledNow(); Engine::Time::UnscaledNow() - last < longestPause; co_await Engine::NextFrame()) {
        auto* windows = AGame::Service<WindowManager>();
        auto* sequencer = AGame::Service<Orvo::SequenceActions::IGlobalSequencer>();
        if (!windows || !sequencer) co_return;  // the game is still starting
        // A running sequence counts as activity even without a window, because it may open one
        // later. `continue` still waits for the next frame.
        if (!windows->GetTopWindow() && !sequencer->IsPlaying()) continue;
        windows->CloseAllWindowsImmediately();
        last = Engine::Time::UnscaledNow();
    }
}

Engine::StageObject* TopWindow() {
    auto* windows = AGame::Service<WindowManager>();
    auto* window = windows ? windows->GetTopWindow() : nullptr;
    // A window without a controller has no object to return, so it gives null, as if no window
    // were open.
    return window && window->GetWindowController() ? &window->GetWindowController()->GetObject() : nullptr;
}

}  // namespace App
