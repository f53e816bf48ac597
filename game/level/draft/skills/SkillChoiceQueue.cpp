#include "game/level/draft/skills/SkillChoiceQueue.h"

#include "engine/Time.h"
#include "framework/core/events/Announce.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/draft/skills/SkillConfig.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/units/GameplayEvents.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

using Engine::UnscaledSeconds;
using Orvo::Core::AGame;
using Orvo::View::WindowManager;
using Orvo::View::WindowReturnData;

namespace {

LevelStateController* States() { return CurrentLevel::Get<LevelStateController>(); }

bool IsHeroAlive() {
    PlayerController* hero = CurrentLevel::Get<PlayerController>();
    return hero && hero->IsAlive();
}

bool IsBattleSuspended() {
    LevelStateController* states = IsHeroAlive() ? States() : nullptr;
    return states && states->CurrentState() && states->CurrentState()->IsSuspended();
}

// Returns whether the hero has died and may still be revived.
bool MayBeRevived() {
    LevelStateController* states = IsHeroAlive() ? nullptr : States();
    return states && states->CurrentState() && states->CurrentState()->IsSuspended();
}

bool IsInBattle() {
    LevelStateController* states = States();
    return states && states->CurrentStateType() == LevelStateType::Battle;
}

bool IsElite(const SkillChoiceWindowContext& context) {
    return context.SkillChoiceType == SkillChoiceType::EliteClaimAll || context.SkillChoiceType == SkillChoiceType::EliteReveal;
}

bool CanChooseNow(const PromisedSkillChoice& choice) {
    LevelStateController* states = IsHeroAlive() ? States() : nullptr;
    if (!states || (states->CurrentStateType() != LevelStateType::Initial && states->CurrentStateType() != LevelStateType::Battle)) return false;
    return !choice.ComesByItself || states->CurrentState()->HasMoreToFight();
}

}  // namespace

// Keeps the time stopped while an instance exists. The destructor resumes the time, so that the game doesn't stay stopped if a choice throws an
// exception.
class SkillChoiceQueue::TimeStop {
public:
    TimeStop(SkillChoiceQueue& queue, std::stop_token run) : _queue(&queue), _run(std::move(run)), _hold(queue._run.TimeStops.Take()) {}
    TimeStop(const TimeStop&) = delete;
    ~TimeStop() {
        try {
            Release(true);
        } catch (...) {
            Debug::LogException(std::current_exception());
        }
    }
    void Release(bool resumeImmediately) {
        _hold = nullptr;
        Engine::Ref<SkillChoiceQueue> queue = std::exchange(_queue, nullptr);
        if (queue && !_run.stop_requested()) queue->OnTimeStopReleased(resumeImmediately);
    }

private:
    Engine::Ref<SkillChoiceQueue> _queue;
    std::stop_token _run;
    Hold _hold;
};

Engine::TaskOwner& OwnerOf(const SkillChoiceQueue& queue) { return OwnerOf(static_cast<const Engine::Object&>(queue._skills)); }

const SkillConfig& SkillChoiceQueue::Config() const {
    if (!_skills.Config()) throw std::runtime_error("[SkillManager] There is no SkillConfig");
    return *_skills.Config();
}

void SkillChoiceQueue::Reset() {
    bool hasStoppedTime = IsInProgress();
    std::exchange(_run, {}).End.request_stop();
    if (hasStoppedTime) OnTimeStopReleased(true);
}

void SkillChoiceQueue::OnTimeStopReleased(bool resumeImmediately) {
    if (IsInProgress()) return;
    if (auto* time = resumeImmediately ? AGame::Service<TimeScaleManager>() : nullptr) time->ResumeTimeImmediately();
    InProgressChanged.Dispatch();
}

SkillChoiceQueue::Choice SkillChoiceQueue::Promise(const SkillChoiceWindowContext& context, std::string source) {
    auto choice = std::make_shared<PromisedSkillChoice>(PromisedSkillChoice{.Context = context, .Source = std::move(source)});
    std::erase_if(_run.Promised, [](const auto& promised) { return promised.expired(); });
    _run.Promised.push_back(choice);
    PromisedChanged.Dispatch();
    return choice;
}

std::vector<PromisedSkillChoice> SkillChoiceQueue::Promised() const {
    std::vector<PromisedSkillChoice> choices;
    for (const auto& promised : _run.Promised) {
        Choice choice = promised.lock();
        if (choice && !choice->IsMade) choices.push_back(*choice);
    }
    return choices;
}

int SkillChoiceQueue::UnopenedChests() const {
    return static_cast<int>(std::ranges::count_if(Promised(), [](const auto& choice) { return IsElite(choice.Context); }));
}

bool SkillChoiceQueue::MayOpen(const Choice& choice) {
    if (CanChooseNow(*choice)) return true;
    if (IsElite(choice->Context)) {
        choice->IsMade = true;
        ChestExpired.Dispatch();
    }
    return false;
}

void SkillChoiceQueue::UnlockOpenChoice() {
    if (Choice open = _run.Open.lock()) open->Context.RequireVideoAd = false;
    PromisedChanged.Dispatch();
}

void SkillChoiceQueue::UpdateOpenChoice(DealtCards cards) {
    if (Choice open = _run.Open.lock()) open->Context.Dealt = std::move(cards);
    PromisedChanged.Dispatch();
}

void SkillChoiceQueue::CompleteOpenChoice() {
    if (Choice open = _run.Open.lock()) open->IsMade = true;
    PromisedChanged.Dispatch();
}

void SkillChoiceQueue::Open(Choice choice, bool delay) {
    if (delay) choice->ComesByItself = true;
    Choose(std::move(choice), delay, _run.End.get_token());
}

bool SkillChoiceQueue::MustWait() const {
    auto* windows = AGame::Service<WindowManager>();
    return _run.Windows.Any() || IsBlocked() || _run.CardFlights.Any() || MayBeRevived() || (windows && !windows->OpenedWindows().empty());
}

// Returns the remaining pause before the next automatic choice. While another choice is open or waiting, returns the full pause, because the pause
// starts only when that choice ends.
float SkillChoiceQueue::SecondsUntilFree() const {
    float pause = Config().SecondsBetweenChoices;
    if (pause <= 0) return 0;
    bool isAnyWaiting = _run.Windows.Any() || _run.Queued.Any() || IsPending();
    return isAnyWaiting ? pause : std::max(static_cast<float>(_run.PauseEnd - Engine::Time::Now()), 0.0f);
}

Engine::Task<> SkillChoiceQueue::Choose(Choice choice, bool delay, std::stop_token run) {
    SkillChoiceWindowContext context = choice->Context;
    Hold pending = co_await WaitUntilDue(*choice, delay, run);
    Hold turn = co_await WaitForTurn(run);
    if (!MayOpen(choice)) {
        co_await ResumeTime(run);  // because the previous choice has left the time stopped for this one
        co_return;
    }
    bool isFirst = !IsInProgress();
    TimeStop timeStop(*this, run);
    if (isFirst) {
        InProgressChanged.Dispatch();
        if (auto* time = AGame::Service<TimeScaleManager>()) co_await time->StopTimeGradually(run, context.TimeStopDuration);
    }
    if (IsBattleSuspended()) co_await Engine::While(&IsBattleSuspended);
    if (MayBeRevived()) {
        // The hero died while the time was stopping. Waits again, so that a revived hero still gets the cards.
        timeStop.Release(true);
        pending = turn = nullptr;
        Choose(std::move(choice), false, run);
        co_return;
    }

    _run.Open = choice;
    auto* windows = MayOpen(choice) ? AGame::Service<WindowManager>() : nullptr;
    Orvo::View::WindowDetail* window = windows ? windows->OpenWindowOnRoot(_skills.GetSkillChoiceWindowDefinition(context), context) : nullptr;
    if (!window) co_return timeStop.Release(true);
    Engine::Task<WindowReturnData> closed = window->WaitForClosed();
    Engine::Task<WindowReturnData> closing = window->WaitForClosing();
    Orvo::Core::Announce("Cards are shown", GameplayEvents::SkillChoiceOpenedEvent());
    WindowReturnData answer = co_await closing;
    choice->IsMade = true;
    _run.PauseEnd = Engine::Time::Now() + Config().SecondsBetweenChoices;

    const auto* result = answer.TryCastResult<SkillChoiceWindowResult>();
    if (result) {
        if (result->CardFlightDuration > 0) HoldForCardFlights(result->CardFlightDuration, run);
        co_await ShowTierUnlocks(result->SelectedSkills, run);
    }
    timeStop.Release(false);
    if (IsInBattle() && context.SkillChoiceType == SkillChoiceType::EliteClaimAll) ReportTakeAll(choice->Source, result && result->ClaimAllClicked);
    co_await ResumeTimeAfter(std::move(closed), run);
}

// Waits until the choice may open. The pause between choices only delays choices that open automatically. It delays neither choices that the player
// asked for nor chests: the player sees them open, and expects the cards of each chest immediately.
Engine::Task<SkillChoiceQueue::Hold> SkillChoiceQueue::WaitUntilDue(const PromisedSkillChoice& choice, bool delay, std::stop_token run) {
    bool pauses = choice.ComesByItself && !IsElite(choice.Context);
    if (pauses && SecondsUntilFree() > 0) co_await Engine::While([this] { return SecondsUntilFree() > 0; });
    Hold pending = Prepare();
    const auto& wait = IsElite(choice.Context) ? Config().EliteSkillChoiceWaitTime : Config().SkillChoiceDelay;
    if (delay && wait.IsToggled) co_await Engine::Seconds(wait.Value());
    co_return pending;
}

Engine::Task<SkillChoiceQueue::Hold> SkillChoiceQueue::WaitForTurn(std::stop_token run) {
    if (MustWait()) {
        Hold queued = _run.Queued.Take();
        co_await Engine::While([this] { return MustWait(); });
    }
    // Stops the gradual resume of the time after the previous choice. This happens only after the wait, because the time would otherwise stay slow
    // while this choice is waiting.
    std::exchange(_resuming, {}).request_stop();
    co_return _run.Windows.Take();
}

// Resumes the time gradually after the window has closed. Outside a battle, resumes it immediately.
Engine::Task<> SkillChoiceQueue::ResumeTimeAfter(Engine::Task<WindowReturnData> closed, std::stop_token run) {
    if (!IsInBattle()) {
        auto* time = !IsInProgress() ? AGame::Service<TimeScaleManager>() : nullptr;
        if (time) time->ResumeTimeImmediately();
        co_return;
    }
    co_await closed;
    co_await ResumeTime(run);
}

// Resumes the time gradually, unless another choice follows at once. Also resumes it if the next choice is blocked, because the code that blocks it
// may wait for something in the battle.
Engine::Task<> SkillChoiceQueue::ResumeTime(std::stop_token run) {
    if (IsInProgress() || (_run.Queued.Any() && !IsBlocked())) co_return;
    if (auto* time = AGame::Service<TimeScaleManager>()) co_await time->ResumeTimeGradually(_resuming.get_token());
}

void SkillChoiceQueue::ReportTakeAll(std::string source, bool hasTakenAll) const {
    EventTakeAllSkillChoice event{.Source = std::move(source), .Result = hasTakenAll ? "1" : "0"};
    if (hasTakenAll) event.Cost = Config().EliteSkillChoiceTakeAllCost;
    Orvo::Core::Announce("Cards were chosen", event);
}

Engine::Task<> SkillChoiceQueue::HoldForCardFlights(float duration, std::stop_token run) {
    Hold flights = _run.CardFlights.Take();
    co_await UnscaledSeconds(duration);
}

Engine::Task<> SkillChoiceQueue::ShowTierUnlocks(Skills selected, std::stop_token run) {
    co_await UnscaledSeconds(0.3);
    for (const SkillManager::SkillTierUnlockInfo& unlock : _skills.GetSkillTierUnlocks(selected)) {
        if (_skills.IsKnown(unlock.SkillDefinition, unlock.TowerDefinition)) continue;  // because a later round of the same choice has offered it
        if (_run.CardFlights.Any()) co_await Engine::While([this] { return _run.CardFlights.Any(); });
        auto* windows = AGame::Service<WindowManager>();
        SkillTierUnlockedWindowContext context{.SkillDefinition = unlock.SkillDefinition, .TowerDefinition = unlock.TowerDefinition};
        auto* detail = windows ? windows->OpenWindowOnRoot(_skills.SkillTierUnlockedPopupWindow(), context) : nullptr;
        if (detail) co_await detail->WaitForClosed();
    }
}

}  // namespace Entities::Level
