// How the skill manager lets one choice follow another.
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/lifecycle/LevelManager.h"
#include "game/level/lifecycle/LevelSceneHandler.h"
#include "game/level/pace/TimeScaleManager.h"
#include "game/level/skills/SkillConfig.h"
#include "game/level/skills/SkillKinds.h"
#include "game/level/skills/SkillManager.h"
#include "game/level/states/BattleLevelState.h"
#include "game/level/towers/ATowerDefinition.h"
#include "game/level/units/GameplayEvents.h"
#include "game/level/units/PlayerController.h"

namespace Entities::Level {

using Engine::UnscaledSeconds;
using Orvo::Core::AGame;
using Orvo::View::WindowManager;
using Orvo::View::WindowReturnData;

namespace {

LevelStateController* States() {
    LevelSceneHandler* scene = LevelManager::CurrentScene();
    return scene ? scene->StateController() : nullptr;
}

bool IsHeroAlive() {
    LevelSceneHandler* scene = LevelManager::CurrentScene();
    return scene && scene->PlayerController() && scene->PlayerController()->IsAlive();
}

// False as well when the hero is dead or there is no scene, so a wait on this ends when the hero
// dies.
bool IsBattleSuspended() {
    LevelStateController* states = IsHeroAlive() ? States() : nullptr;
    auto* battle = states ? Engine::As<BattleLevelState>(states->CurrentState()) : nullptr;
    return battle && battle->IsSuspended();
}

bool IsInBattle() {
    LevelStateController* states = States();
    return states && states->CurrentStateType() == LevelStateType::Battle;
}

bool CanChooseNow() {
    LevelStateController* states = IsHeroAlive() ? States() : nullptr;
    return states && (states->CurrentStateType() == LevelStateType::Initial || states->CurrentStateType() == LevelStateType::Battle);
}

}  // namespace

// Time stands still as long as one of these lives, and goes on when the last ends by an error: nobody else would see to it.
class SkillManager::TimeStop {
public:
    explicit TimeStop(SkillManager& manager) : _manager(&manager), _run(manager._run) { ++manager._inProgress; }
    TimeStop(const TimeStop&) = delete;
    // An exception that left a destructor would end the program, so it is logged here instead.
    ~TimeStop() {
        try {
            Release(true);
        } catch (...) {
            Debug::LogException(std::current_exception());
        }
    }
    // Works once: the reference is emptied first, so the destructor finds nothing to do after an
    // explicit release. A stop made in an earlier run doesn't touch the counter of the present
    // one.
    void Release(bool resumeImmediately) {
        SkillManager* manager = _manager.Get();
        _manager = nullptr;
        if (manager && manager->_run == _run) manager->ReleaseTimeStopHold(resumeImmediately);
    }

private:
    Engine::Ref<SkillManager> _manager;
    std::uint32_t _run;
};

// Only the last hold counts. With two alive, the first release takes the counter from 2 to 1 and
// returns; the second reaches 0, and only then may time resume and listeners hear of it.
void SkillManager::ReleaseTimeStopHold(bool resumeImmediately) {
    if (_inProgress == 0 || --_inProgress > 0) return;
    if (auto* time = resumeImmediately ? AGame::Service<TimeScaleManager>() : nullptr) time->ResumeTimeImmediately();
    _inProgressChanged.Dispatch();
}

void SkillManager::OpenSkillChoiceWindow(SkillChoiceWindowContext context, std::string source, bool delay) {
    OpenSkillChoiceWindowRoutine(context, std::move(source), delay, _runEnd.get_token());
}

// The queue in front of a window: another choice's turn, a block, cards in flight, or any open
// window. It leaves out _queued and _pending, because those who ask hold these themselves and
// would wait forever.
bool SkillManager::MustChoiceWait() const {
    auto* windows = AGame::Service<WindowManager>();
    return _windows > 0 || _blocks > 0 || _cardFlights > 0 || (windows && !windows->OpenedWindows().empty());
}

// Whoever comes first keeps the others away until his pause is over, so they don't queue up behind him.
bool SkillManager::IsTooSoonForNextChoice() const {
    // A setting of zero or less turns the spacing off.
    return _config->SecondsBetweenChoices > 0 && (_pauses > 0 || _windows > 0 || _queued > 0 || _pending > 0);
}

Engine::Task<> SkillManager::HoldForPause(std::stop_token run) {
    // The hold lives in the coroutine's frame, so _pauses stays raised until the wait is over.
    Hold pause(*this, &SkillManager::_pauses);
    co_await Engine::Seconds(_config->SecondsBetweenChoices);
}

// One choice from request to resumed time. It waits until it is due, then for its turn, stops
// time, shows the window, and lets time go on. The holds are locals, so each ends with the routine
// however it ends. The turn is thus kept even while time resumes, which is why TakeTurn cuts that
// short.
Engine::Task<> SkillManager::OpenSkillChoiceWindowRoutine(SkillChoiceWindowContext context, std::string source, bool delay, std::stop_token run) {
    bool isElite = context.SkillChoiceType == SkillChoiceType::EliteClaimAll || context.SkillChoiceType == SkillChoiceType::EliteReveal;
    Hold pending = co_await WaitUntilDue(isElite, delay, run);
    Hold turn = co_await TakeTurn(run);
    TimeStop timeStop(*this);
    // Only the first stop slows time and tells the listeners. Any other finds the counter above 1
    // and time already stopped.
    if (_inProgress == 1) {
        _inProgressChanged.Dispatch();
        if (auto* time = AGame::Service<TimeScaleManager>()) co_await time->StopTimeGradually(run, context.TimeStopDuration);
    }
    if (IsBattleSuspended()) co_await Engine::While(&IsBattleSuspended);

    // Asked after all the waits, since the hero may have died or the level may have changed state
    // in the meantime.
    auto* windows = CanChooseNow() ? AGame::Service<WindowManager>() : nullptr;
    Orvo::View::WindowDetail* window = windows ? windows->OpenWindowOnRoot(GetSkillChoiceWindowDefinition(context), context) : nullptr;
    if (!window) co_return timeStop.Release(true);
    // Both are asked for while the window is still open. Closing brings the answer; closed is
    // needed only at the end, before time resumes.
    Engine::Task<WindowReturnData> closed = window->WaitForClosed();
    Engine::Task<WindowReturnData> closing = window->WaitForClosing();
    Orvo::Core::Announce("Cards are shown", GameplayEvents::SkillChoiceOpenedEvent());
    WindowReturnData answer = co_await closing;
    // Not awaited: the pause between choices runs from here beside the rest of the routine.
    HoldForPause(run);

    const auto* result = answer.TryCastResult<SkillChoiceWindowResult>();
    if (result) {
        // Started before the tier popups, which wait for _cardFlights to fall to zero.
        if (result->CardFlightDuration > 0) HoldForCardFlights(result->CardFlightDuration, run);
        co_await ShowTierUnlocks(result->SelectedSkills, run);
    }
    // Must come before LetTimeGoOn, which leaves time stopped as long as _inProgress is above
    // zero. With false, nothing resumes here and the slow resume is left to that method.
    timeStop.Release(false);
    if (IsInBattle() && context.SkillChoiceType == SkillChoiceType::EliteClaimAll) ReportTakeAll(std::move(source), result && result->ClaimAllClicked);
    co_await LetTimeGoOn(std::move(closed), run);
}

// What the player asked for doesn't keep him waiting.
Engine::Task<SkillManager::Hold> SkillManager::WaitUntilDue(bool isElite, bool delay, std::stop_token run) {
    bool comesByItself = delay || isElite;
    if (comesByItself && IsTooSoonForNextChoice()) {
        // Counted apart from _pending, because IsTooSoonForNextChoice reads _pending and this
        // choice would otherwise wait for itself. The hold ends with the block, and the pending
        // one follows with no wait in between.
        Hold farOff(*this, &SkillManager::_farOff);
        co_await Engine::While([this] { return IsTooSoonForNextChoice(); });
    }
    Hold pending = PrepareSkillChoice();
    const auto& wait = isElite ? _config->EliteSkillChoiceWaitTime : _config->SkillChoiceDelay;
    if (delay && wait.IsToggled) co_await Engine::Seconds(wait.Value());
    co_return pending;
}

Engine::Task<SkillManager::Hold> SkillManager::TakeTurn(std::stop_token run) {
    // The choice before this one may still be resuming time slowly, and keeps its turn while it
    // does. It is asked to stop, and a fresh source is left for the next resume.
    std::exchange(_resuming, {}).request_stop();
    if (MustChoiceWait()) {
        // Tells LetTimeGoOn of the choice before that another follows, so it leaves time stopped.
        Hold queued(*this, &SkillManager::_queued);
        co_await Engine::While([this] { return MustChoiceWait(); });
    }
    co_return Hold(*this, &SkillManager::_windows);
}

// Slowly, once the cards are gone, unless others follow. Where there is no battle, nobody sees it.
Engine::Task<> SkillManager::LetTimeGoOn(Engine::Task<WindowReturnData> closed, std::stop_token run) {
    if (!IsInBattle()) {
        auto* time = _inProgress == 0 ? AGame::Service<TimeScaleManager>() : nullptr;
        if (time) time->ResumeTimeImmediately();
        co_return;
    }
    co_await closed;
    // Looked at after the window is gone, since another choice may have queued up while it closed.
    if (_inProgress > 0 || _queued > 0) co_return;
    if (auto* time = AGame::Service<TimeScaleManager>()) co_await time->ResumeTimeGradually(_resuming.get_token());
}

void SkillManager::ReportTakeAll(std::string source, bool hasTakenAll) const {
    EventTakeAllSkillChoice event{.Source = std::move(source), .Result = hasTakenAll ? "1" : "0"};
    if (hasTakenAll) event.Cost = _config->EliteSkillChoiceTakeAllCost;
    Orvo::Core::Announce("Cards were chosen", event);
}

Engine::Task<> SkillManager::HoldForCardFlights(float duration, std::stop_token run) {
    Hold flights(*this, &SkillManager::_cardFlights);
    // Unscaled, because time stands still while the cards fly.
    co_await UnscaledSeconds(duration);
}

Engine::Task<> SkillManager::ShowTierUnlocks(Skills selected, std::stop_token run) {
    co_await UnscaledSeconds(0.3);
    for (const SkillTierUnlockInfo& unlock : GetSkillTierUnlocks(selected)) {
        if (_cardFlights > 0) co_await Engine::While([this] { return _cardFlights > 0; });
        auto* windows = AGame::Service<WindowManager>();
        SkillTierUnlockedWindowContext context{.SkillDefinition = unlock.SkillDefinition, .TowerDefinition = unlock.TowerDefinition};
        auto* detail = windows ? windows->OpenWindowOnRoot(_skillTierUnlockedPopupWindow.Get(), context) : nullptr;
        if (detail) co_await detail->WaitForClosed();
    }
}

// Compares what each tower had before the choice with what it has after, and returns the tiers
// that only the new skills completed. Only upgrades of a tower count, and a tower with several new
// ones is looked at once.
std::vector<SkillManager::SkillTierUnlockInfo> SkillManager::GetSkillTierUnlocks(const Skills& newlySelectedSkills) const {
    std::vector<ATowerDefinition*> towers;
    for (const auto& skill : newlySelectedSkills) {
        bool isUpgrade = skill->Definition() && skill->Definition()->Type() == SkillDefinitionType::UpgradeTower;
        if (isUpgrade && skill->Tower() && std::ranges::find(towers, skill->Tower()) == towers.end()) towers.push_back(skill->Tower());
    }
    std::vector<SkillTierUnlockInfo> unlocks;
    for (ATowerDefinition* tower : towers) {
        Skills added = tower->GetTowerSkills(newlySelectedSkills);
        Skills before = tower->GetTowerSkills(_currentSkills);
        // The window adds cards to the current skills as they are taken, so the new ones are
        // already in there and must be taken out to get the state before.
        std::erase_if(before, [&](const auto& skill) { return std::ranges::find(added, skill) != added.end(); });
        Skills all = before;
        all.insert(all.end(), added.begin(), added.end());
        // One pick can complete several tiers in a row, and never one that was complete before.
        for (int i = tower->GetActiveSkillTierIndex(before);; ++i) {
            auto tier = tower->GetSkillTierForLevel(i);
            // The walk ends at the first tier that is missing, has no epic skill, or contains none
            // of the added skills.
            bool isConcerned =
                tier && tier->EpicSkill() && std::ranges::any_of(added, [&](const auto& skill) { return tier->IsComponent(skill->Definition()); });
            if (!isConcerned || !tier->IsUnlockedBySkills(all)) break;
            // Say the walk starts at tier 1, and the new skills complete 1 and 2 but not 3: both
            // are listed and the walk stops at 3. A tier that was complete before is passed over
            // without ending it.
            if (!tier->IsUnlockedBySkills(before)) unlocks.push_back({tier->EpicSkill(), tower});
        }
    }
    return unlocks;
}

}  // namespace Entities::Level
