#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/events/SafeSignal.h"
#include "game/level/fight/run/SkillChoice.h"

namespace Orvo::View {
struct WindowReturnData;
}

namespace Entities::Level {

class SkillConfig;
class SkillManager;

// Lets the choices of a run follow each other, with time standing still. Each waits for its turn behind the others, open windows, cards in
// flight and blocks.
class SkillChoiceQueue : public Engine::Tracked {
public:
    explicit SkillChoiceQueue(SkillManager& skills) : _skills(skills) {}
    // For a new run: nothing that the old one has begun reaches into it.
    void Reset();

    // A choice is the player's from the moment at which it is promised, though it may be a while before it is opened, and the game may end
    // before.
    using Choice = std::shared_ptr<PromisedSkillChoice>;
    Choice Promise(const SkillChoiceWindowContext& context, std::string source);
    void Open(Choice choice, bool delay);
    std::vector<PromisedSkillChoice> Promised() const;
    // He has paid for the one that is open, or taken its first card.
    void UnlockOpen();
    void FulfilOpen();
    Orvo::Utils::SafeSignal<> PromisedChanged;

    // Lasts until the last copy of it is gone, or until a new run begins.
    using Hold = std::shared_ptr<const void>;
    Hold Block() { return _run.Blocks.Take(); }
    Hold Prepare() { return _run.Pending.Take(); }

    bool IsInProgress() const { return _run.TimeStops.Any(); }
    bool IsBlocked() const { return _run.Blocks.Any(); }
    bool IsPending() const { return _run.Pending.Any(); }
    // How long the battle lasts at least until a choice that comes by itself has its turn; none where nothing is in its way.
    float SecondsUntilFree() const;
    Orvo::Utils::SafeSignal<> InProgressChanged;

    // Its tasks end with the manager.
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
    struct OneRun {
        std::stop_source End;  // ends its choices
        Holds TimeStops;
        Holds Blocks;
        Holds Pending;
        Holds CardFlights;
        Holds Queued;
        Holds Windows;  // one at most
        double PauseEnd = 0;
        std::vector<std::weak_ptr<PromisedSkillChoice>> Promised;
        std::weak_ptr<PromisedSkillChoice> Open;
    };

    Engine::Task<> Choose(Choice choice, bool delay, std::stop_token run);
    Engine::Task<Hold> WaitUntilDue(const PromisedSkillChoice& choice, bool delay, std::stop_token run);
    Engine::Task<Hold> TakeTurn(std::stop_token run);
    Engine::Task<> LetTimeGoOn(Engine::Task<Orvo::View::WindowReturnData> closed, std::stop_token run);
    Engine::Task<> ShowTierUnlocks(Skills selected, std::stop_token run);
    Engine::Task<> HoldForCardFlights(float duration, std::stop_token run);
    void ReportTakeAll(std::string source, bool hasTakenAll) const;
    bool MustWait() const;
    void OnTimeStopReleased(bool resumeImmediately);
    const SkillConfig& Config() const;

    SkillManager& _skills;
    OneRun _run;
    std::stop_source _resuming;
};

}  // namespace Entities::Level
