#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/ui/Fwd.h"
#include "game/level/fight/run/SkillChoice.h"

namespace Entities::Level {

class SkillConfig;
class SkillManager;

// Opens the skill choices of a run one after the other and stops the time for them. Each choice waits until all windows are closed, the cards of the
// previous choice have flown to their towers, and no other code blocks skill choices.
class SkillChoiceQueue : public Engine::Tracked {
public:
    explicit SkillChoiceQueue(SkillManager& skills) : _skills(skills) {}
    // Prepares a new run: cancels all choices and holds of the old run.
    void Reset();

    // Promise adds a choice to the player's unmade choices (Promised()) before its window opens. If the game ends before the player has chosen, the
    // choice can be restored. Open opens its window as soon as possible.
    using Choice = std::shared_ptr<PromisedSkillChoice>;
    Choice Promise(const SkillChoiceWindowContext& context, std::string source);
    void Open(Choice choice, bool delay);
    std::vector<PromisedSkillChoice> Promised() const;
    int UnopenedChests() const;
    // UnlockOpenChoice removes the lock of the open choice after the player has paid for it. UpdateOpenChoice stores which cards the player can still
    // take in the open choice, and CompleteOpenChoice marks it as made.
    void UnlockOpenChoice();
    void UpdateOpenChoice(DealtCards cards);
    void CompleteOpenChoice();
    Orvo::Utils::SafeSignal<> PromisedChanged;
    // Dispatched for each chest that can't open anymore, for example because too few enemies are left to use its cards.
    Orvo::Utils::SafeSignal<> ChestExpired;

    // Block delays all skill choices. Prepare reports in IsPending() that a choice will open soon. Both have an effect until the last copy of the
    // returned Hold is destroyed, or until a new run begins.
    using Hold = std::shared_ptr<const void>;
    Hold Block() { return _run.Blocks.Take(); }
    Hold Prepare() { return _run.Pending.Take(); }

    bool IsInProgress() const { return _run.TimeStops.Any(); }
    bool IsBlocked() const { return _run.Blocks.Any(); }
    bool IsPending() const { return _run.Pending.Any(); }
    // Returns the minimum time in seconds until a choice can open automatically. Returns 0 if nothing delays it.
    float SecondsUntilFree() const;
    Orvo::Utils::SafeSignal<> InProgressChanged;

    // Makes the SkillManager the owner of the queue's tasks, so that they end with it.
    friend Engine::TaskOwner& OwnerOf(const SkillChoiceQueue& queue);

private:
    using Skills = std::vector<std::shared_ptr<ASkillInstance>>;
    class TimeStop;

    class Holds {
    public:
        Hold Take() const { return _token; }
        bool Any() const { return _token.use_count() > 1; }

    private:
        Hold _token = std::make_shared<char>();
    };
    struct RunState {
        std::stop_source End;  // cancels the choices of this run
        Holds TimeStops;
        Holds Blocks;
        Holds Pending;
        Holds CardFlights;
        Holds Queued;
        Holds Windows;  // held by the choice whose turn it is; other choices wait until it is released
        double PauseEnd = 0;
        std::vector<std::weak_ptr<PromisedSkillChoice>> Promised;
        std::weak_ptr<PromisedSkillChoice> Open;
    };

    Engine::Task<> Choose(Choice choice, bool delay, std::stop_token run);
    Engine::Task<Hold> WaitUntilDue(const PromisedSkillChoice& choice, bool delay, std::stop_token run);
    Engine::Task<Hold> WaitForTurn(std::stop_token run);
    Engine::Task<> ResumeTimeAfter(Engine::Task<Orvo::View::WindowReturnData> closed, std::stop_token run);
    Engine::Task<> ResumeTime(std::stop_token run);
    Engine::Task<> ShowTierUnlocks(Skills selected, std::stop_token run);
    Engine::Task<> HoldForCardFlights(float duration, std::stop_token run);
    void ReportTakeAll(std::string source, bool hasTakenAll) const;
    bool MayOpen(const Choice& choice);
    bool MustWait() const;
    void OnTimeStopReleased(bool resumeImmediately);
    const SkillConfig& Config() const;

    SkillManager& _skills;
    RunState _run;
    std::stop_source _resuming;
};

}  // namespace Entities::Level
