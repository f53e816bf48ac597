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

    // Counts one up as long as it lives, for the run in which it was made.
    class Hold {
    public:
        Hold() = default;
        Hold(SkillChoiceQueue& queue, int SkillChoiceQueue::*counter) : _queue(&queue), _counter(counter), _run(queue._run) { ++(queue.*counter); }
        Hold(Hold&& other) noexcept : _queue(std::exchange(other._queue, nullptr)), _counter(other._counter), _run(other._run) {}
        Hold& operator=(Hold&& other) noexcept {
            std::swap(_queue, other._queue);
            std::swap(_counter, other._counter);
            std::swap(_run, other._run);
            return *this;
        }
        ~Hold() {
            SkillChoiceQueue* queue = _queue.Get();
            if (queue && queue->_run == _run) --(queue->*_counter);
        }

    private:
        Engine::Ref<SkillChoiceQueue> _queue;
        int SkillChoiceQueue::*_counter = nullptr;
        std::uint32_t _run = 0;
    };
    Hold Block() { return {*this, &SkillChoiceQueue::_blocks}; }
    Hold Prepare() { return {*this, &SkillChoiceQueue::_pending}; }

    bool IsInProgress() const { return _inProgress > 0; }
    bool IsBlocked() const { return _blocks > 0; }
    bool IsPending() const { return _pending > 0; }
    // How long the battle lasts at least until a choice that comes by itself has its turn; none where nothing is in its way.
    float SecondsUntilFree() const;
    Orvo::Utils::SafeSignal<> InProgressChanged;

    // Its tasks end with the manager.
    friend Engine::TaskOwner& OwnerOf(const SkillChoiceQueue& queue);

private:
    using Skills = std::vector<std::shared_ptr<ASkillInstance>>;
    class TimeStop;

    Engine::Task<> Choose(Choice choice, bool delay, std::stop_token run);
    Engine::Task<Hold> WaitUntilDue(const PromisedSkillChoice& choice, bool delay, std::stop_token run);
    Engine::Task<Hold> TakeTurn(std::stop_token run);
    Engine::Task<> LetTimeGoOn(Engine::Task<Orvo::View::WindowReturnData> closed, std::stop_token run);
    Engine::Task<> ShowTierUnlocks(Skills selected, std::stop_token run);
    Engine::Task<> HoldForCardFlights(float duration, std::stop_token run);
    void ReportTakeAll(std::string source, bool hasTakenAll) const;
    bool MustWait() const;
    void ReleaseTimeStop(bool resumeImmediately);
    const SkillConfig& Config() const;

    SkillManager& _skills;
    std::uint32_t _run = 0;    // counts the runs, so that what an old one held lets go of nothing
    std::stop_source _runEnd;  // ends its choices
    std::stop_source _resuming;
    int _inProgress = 0;
    int _blocks = 0;
    int _pending = 0;
    int _cardFlights = 0;
    int _queued = 0;
    int _windows = 0;  // one at most
    double _pauseEnd = 0;
    std::vector<std::weak_ptr<PromisedSkillChoice>> _promised;
    std::weak_ptr<PromisedSkillChoice> _open;
};

}  // namespace Entities::Level
