/*
 * Runs tweens from their start to their end and owns those that aren't part of a sequence.
 * Tweens::Update calls Step, which moves the position, and Place turns the position into a loop
 * and a time within it for Show. Finish marks completion, while End marks the tween as killed and
 * takes it out of its target's chain. Callbacks can start or kill tweens at almost any point, so
 * ended tweens are kept until RemoveEnded destroys them.
 */
#include "engine/tween/Tween.h"

#include "engine/Log.h"
#include "engine/callbacks/Listeners.h"
#include "engine/objects/Fetch.h"

namespace Engine {

namespace {

// An entry is null after its tween has moved to a sequence, until RemoveEnded closes the gap.
std::vector<std::unique_ptr<Tween>>& Running() {
    static std::vector<std::unique_ptr<Tween>> running;
    return running;
}

std::uint64_t lastNumber;
bool anyUnusual;  // true if there are tweens with another update time than Normal

}  // namespace

struct Tween::Callbacks {
    Listeners<Action<>> start, update, complete, kill;
    std::optional<Completion<>> ended;
};

Tween::Tween(float duration) : _duration(std::max(duration, 0.0f)) {}
// The destructor is defined here because the header only declares Callbacks, and unique_ptr needs
// the complete type to delete it.
Tween::~Tween() = default;

Tween::Callbacks& Tween::GetOrMakeCallbacks() {
    if (!_callbacks) _callbacks = std::make_unique<Callbacks>();
    return *_callbacks;
}

Tween& Tween::SetEase(EaseFunction ease) { return _ease = std::move(ease), *this; }
Tween& Tween::SetDelay(float seconds) { return _delay = seconds, *this; }
Tween& Tween::SetLoops(int count, Loop kind) { return _loops = count, _loopKind = kind, *this; }
Tween& Tween::SetTimeScale(float scale) { return _timeScale = scale, *this; }
Tween& Tween::SetUnscaled(bool unscaled) { return _unscaled = unscaled, *this; }
Tween& Tween::SetUpdateTime(UpdateTime time) {
    _updateTime = time;
    anyUnusual |= time != UpdateTime::Normal;
    return *this;
}
Tween& Tween::SetAutoKill(bool autoKill) { return _autoKill = autoKill, *this; }

Tween& Tween::SetSubject(const Tracked& subject) {
    // This also replaces the target, so a different target must be set after the subject.
    _subject = subject.Id();
    return SetTarget(&subject);
}

Tween& Tween::SetTarget(const Tracked* target) {
    // The chain is found through the target, so the tween must leave it before the target changes.
    Tweens::Leave(*this);
    _target = target ? target->Id() : ObjectId();
    Tweens::Enter(*this);
    return *this;
}

Tween& Tween::OnStart(Action<> callback) { return GetOrMakeCallbacks().start.Add(std::move(callback)), *this; }
Tween& Tween::OnUpdate(Action<> callback) { return GetOrMakeCallbacks().update.Add(std::move(callback)), *this; }
Tween& Tween::OnComplete(Action<> callback) { return GetOrMakeCallbacks().complete.Add(std::move(callback)), *this; }
Tween& Tween::OnKill(Action<> callback) { return GetOrMakeCallbacks().kill.Add(std::move(callback)), *this; }
void Tween::RemoveOnComplete(const Action<>& callback) { GetOrMakeCallbacks().complete.Remove(callback); }

float Tween::FullDuration() const {
    // The delay counts once, not per loop: a delay of 0.5 and 3 loops of 2 seconds give 6.5. A
    // loop count of 0 counts as 1.
    return _loops < 0 ? std::numeric_limits<float>::infinity() : _delay + _duration * static_cast<float>(std::max(_loops, 1));
}

void Tween::Play() {
    _playing = true;
    _backwards = false;
}

void Tween::PlayBackwards() {
    _playing = true;
    _backwards = true;
}

void Tween::Pause() { _playing = false; }

void Tween::Rewind() {
    _playing = false;
    if (_begun) Place(0, false);
    _position = 0;
    _completed = false;
}

void Tween::Restart() {
    Rewind();
    // Makes Place call Begin again, which reads the start value anew. Rewind comes first, so that
    // a tween that had begun has already put its old start value back.
    _begun = false;
    Play();
}

void Tween::GoTo(float seconds) { Place(std::clamp(seconds, 0.0f, FullDuration())); }

void Tween::Complete(bool withCallbacks) {
    // Infinite loops have no end to go to. Without callbacks, the kill callbacks still run if the
    // tween is killed automatically.
    if (_killed || _loops < 0) return;
    Place(FullDuration(), withCallbacks);
    Finish(withCallbacks);
    if (_autoKill) End();
}

void Tween::Kill(bool complete) {
    if (_killed) return;
    if (complete && !_completed) Complete();
    End();
}

void Tween::Finish(bool withCallbacks) {
    if (std::exchange(_completed, true)) return;
    // A tween that isn't killed automatically stops here. This happens before the callbacks, so
    // one of them can start it again.
    _playing = _playing && _autoKill;
    if (withCallbacks && _callbacks) _callbacks->complete.Call();
}

void Tween::End() {
    // The flag is set before the callbacks run, so a callback that kills this tween again has no
    // effect.
    if (std::exchange(_killed, true)) return;
    Tweens::Leave(*this);
    EndTracking();
    if (!_callbacks) return;
    _callbacks->kill.Call();
    if (_callbacks->ended) _callbacks->ended->Set();
}

Task<> Tween::Ended() {
    std::optional<Completion<>>& ended = GetOrMakeCallbacks().ended;
    if (!ended) ended.emplace();
    // End doesn't run a second time, so for a tween that has already ended, the completion is set
    // here.
    if (_killed) ended->Set();
    return ended->GetTask();
}

void Tween::Step(float seconds) {
    seconds *= _timeScale;
    Place(_backwards ? std::max(_position - seconds, 0.0f) : std::min(_position + seconds, FullDuration()));
    // A callback that ran in Place may have killed the tween.
    if (_killed) return;
    if (_backwards && _position <= 0) {
        _playing = false;
    } else if (!_backwards && _position >= FullDuration()) {
        Finish(true);
        if (_autoKill) End();
    }
}

void Tween::Place(float position, bool withCallbacks) {
    _position = position;
    if (HasLostItsObjects()) return;
    float active = position - _delay;
    // The delay isn't over yet. A tween that has begun and goes back into its delay continues
    // below and shows its start.
    if (active < 0 && !_begun) return;
    if (!_begun) {
        _begun = true;
        Begin();
        if (withCallbacks && _callbacks) _callbacks->start.Call();
    }
    // Allows Finish to run the completion callbacks again after the tween was moved back from its
    // end.
    if (position < FullDuration()) _completed = false;

    active = std::max(active, 0.0f);
    int last = _loops < 0 ? std::numeric_limits<int>::max() : std::max(_loops, 1) - 1;
    // At the very end, the division gives one loop too many. With 3 loops of 2 seconds, 6 / 2 = 3
    // is limited to 2, and the time becomes 6 - 4 = 2, the end of the last loop.
    int loop = _duration > 0 ? std::min(static_cast<int>(active / _duration), last) : last;
    float time = active - static_cast<float>(loop) * _duration;
    if (loop != _loop && _loopKind == Loop::Restart) {
        // Shows the edge of the loop being left, since a step rarely hits it exactly. Going
        // forward, a sequence thereby finishes its remaining steps before BeginAgain resets them.
        Show(loop > _loop ? _duration : 0);
        BeginAgain();
    }
    _loop = loop;
    // Odd loops run back. With a duration of 2, position 2.5 is 0.5 into loop 1 and shows time
    // 1.5.
    bool back = _loopKind == Loop::Yoyo && loop % 2 == 1;
    Show(std::clamp(back ? _duration - time : time, 0.0f, _duration));
    if (withCallbacks && _callbacks) _callbacks->update.Call();
}

void Tweens::Adopt(std::unique_ptr<Tween> tween) {
    tween->_place = Running().size();
    tween->_number = ++lastNumber;
    Running().push_back(std::move(tween));
    Enter(*Running().back());
}

std::unique_ptr<Tween> Tweens::Take(Tween& tween) {
    if (tween._place == Tween::Nowhere) throw std::logic_error("This tween already belongs to a sequence");
    Leave(tween);
    // Leaves a null entry instead of erasing it, so the indices in the other tweens stay valid,
    // even during an update. Without a place, the tween no longer enters a chain, so KillTarget
    // doesn't find it.
    return std::move(Running()[std::exchange(tween._place, Tween::Nowhere)]);
}

void Tweens::Enter(Tween& tween) {
    if (!tween._target.WasSet() || tween._place == Tween::Nowhere || tween._killed) return;
    Chain& chain = ChainOf(tween._target);
    tween._previous = chain.last;
    (chain.last ? chain.last->_next : chain.first) = &tween;
    chain.last = &tween;
}

void Tweens::Leave(Tween& tween) {
    if (!tween._target.WasSet()) return;
    Chain& chain = ChainOf(tween._target);
    // The tween isn't in the chain, for example because it belongs to a sequence or has already
    // left.
    if (chain.first != &tween && !tween._previous) return;
    (tween._previous ? tween._previous->_next : chain.first) = tween._next;
    (tween._next ? tween._next->_previous : chain.last) = tween._previous;
    tween._previous = tween._next = nullptr;
}

// Targets whose numbers differ by a multiple of 1024 share a chain, such as 5 and 1029, so the
// target itself is compared, too.
Tween* Tweens::Find(const Tracked* target, std::uint64_t newest) {
    if (!target) return nullptr;
    Tween* tween = ChainOf(target->Id()).first;
    while (tween && (tween->_target != target->Id() || tween->_number > newest)) tween = tween->_next;
    return tween;
}

// Searches from the start of the chain after each kill, because callbacks may have changed it. The
// search ends because a killed tween leaves its chain.
int Tweens::KillTarget(const Tracked* target, bool complete) {
    int count = 0;
    // Tweens that a callback starts meanwhile for the same target are kept.
    for (std::uint64_t newest = lastNumber; Tween* tween = Find(target, newest); ++count) tween->Kill(complete);
    return count;
}

bool Tweens::IsTweening(const Tracked* target) { return Find(target, lastNumber); }

void Tweens::KillAll() {
    std::vector<std::unique_ptr<Tween>>& running = Running();
    // The size is read again each time, so tweens started by the kill callbacks are killed as
    // well.
    for (std::size_t i = 0; i < running.size(); ++i) {
        if (running[i]) running[i]->Kill();
    }
}

void Tweens::Clear() {
    KillAll();
    RemoveEnded();
}

void Tweens::Update(float seconds, float unscaledSeconds, UpdateTime time) {
    if (time != UpdateTime::Normal && !anyUnusual) return;
    std::vector<std::unique_ptr<Tween>>& running = Running();
    // The count is taken once, so tweens started during this update wait for the next one. Indices
    // are used because adding a tween can move the list in memory.
    for (std::size_t i = 0, count = running.size(); i < count; ++i) {
        if (i + 4 < count) Prefetch(running[i + 4].get(), sizeof(Tween));
        Tween* tween = running[i].get();
        if (!tween || tween->_killed || tween->_updateTime != time) continue;
        // This is checked before _playing, so a paused tween also ends when its object is gone.
        if (tween->HasLostItsObjects()) {
            tween->End();
        } else if (tween->_playing && !Guarded("A tween", [&] { tween->Step(tween->_unscaled ? unscaledSeconds : seconds); })) {
            tween->End();
        }
    }
    RemoveEnded();
}

// Closes the gaps without changing the order and gives the kept tweens their new index. From a
// running tween, a null entry, a killed one and another running one, the first and last remain, at
// 0 and 1.
void Tweens::RemoveEnded() {
    static std::vector<std::unique_ptr<Tween>> endedTweens;
    std::vector<std::unique_ptr<Tween>>& running = Running();
    std::size_t keptCount = 0;
    for (std::unique_ptr<Tween>& tween : running) {
        if (!tween) continue;
        if (tween->_killed) {
            endedTweens.push_back(std::move(tween));
            continue;
        }
        tween->_place = keptCount;
        if (&running[keptCount] != &tween) running[keptCount] = std::move(tween);
        ++keptCount;
    }
    running.resize(keptCount);
    // The ended tweens are destroyed last, when the list and its indices are consistent again,
    // since destroying their callbacks may run other code.
    endedTweens.clear();
}

}  // namespace Engine
