#pragma once

#include "engine/callbacks/Action.h"
#include "engine/objects/Object.h"
#include "engine/tween/Ease.h"

namespace Engine {

enum class Loop { Restart, Yoyo };
// The time at which a tween is updated: with the frame's update, after it, or in each fixed step.
enum class UpdateTime { Normal, Late, Fixed };

// Changes something over time. It starts automatically, from the current value. The engine owns each tween until it ends. To control it later, keep a
// Ref.
//
//     _move = &Move(transform, {0, 2, 0}, 0.5f).SetEase(Ease::OutBack).OnComplete({this, &Card::OnArrived});
class Tween : public Tracked {
public:
    ~Tween() override;

    Tween& SetEase(EaseFunction ease);
    Tween& SetDelay(float seconds);
    Tween& SetLoops(int count, Loop kind = Loop::Restart);  // infinite if count is below 0
    Tween& SetTimeScale(float scale);
    Tween& SetUnscaled(bool unscaled = true);  // if true, the tween also continues while the game is paused
    Tween& SetUpdateTime(UpdateTime time);
    Tween& SetAutoKill(bool autoKill);  // if false, the tween stays in memory after its end and can be played again
    // Sets the object that the tween changes. If the object is destroyed, the tween ends. Unless SetTarget is called, the object is also the target.
    Tween& SetSubject(const Tracked& subject);
    // Sets the target. All tweens with the same target can be killed together. If the target is destroyed, the tween ends.
    Tween& SetTarget(const Tracked* target);

    Tween& OnStart(Action<> callback);
    Tween& OnUpdate(Action<> callback);
    Tween& OnComplete(Action<> callback);
    Tween& OnKill(Action<> callback);  // called after completion and after an interruption
    void RemoveOnComplete(const Action<>& callback);

    void Play();
    void PlayBackwards();
    void Pause();
    void Rewind();
    void Restart();
    void GoTo(float seconds);
    void Complete(bool withCallbacks = true);
    void Kill(bool complete = false);

    bool IsPlaying() const { return _playing && !_killed; }
    bool IsComplete() const { return _completed; }
    float TimeScale() const { return _timeScale; }
    float Elapsed() const { return _position; }
    float FullDuration() const;  // returns the duration with the delay and all loops
    ObjectId Target() const { return _target; }

    // Returns a task that is done when the tween completes or is killed.
    Task<> Ended();

protected:
    explicit Tween(float duration);

    // Reads the value from which the tween starts.
    virtual void Begin() {}
    // Shows the state at a time, which may be earlier than the last one.
    virtual void Show(float time) = 0;
    virtual void BeginAgain() {}

    float Duration() const { return _duration; }
    void SetDuration(float duration) { _duration = duration; }
    float Eased(float time) const { return _ease(time, _duration); }

private:
    friend class Tweens;
    friend class Sequence;
    struct Callbacks;
    Callbacks& GetOrMakeCallbacks();
    void Step(float seconds);
    void Place(float position, bool withCallbacks = true);
    void Finish(bool withCallbacks);
    void End();
    bool HasLostItsObjects() const { return _subject.HasEnded() || _target.HasEnded(); }

    float _duration;
    float _delay = 0;
    float _timeScale = 1;
    float _position = 0;
    int _loops = 1;
    int _loop = 0;
    Loop _loopKind = Loop::Restart;
    UpdateTime _updateTime = UpdateTime::Normal;
    bool _unscaled = false, _autoKill = true;
    bool _playing = true, _backwards = false, _begun = false, _completed = false, _killed = false;
    ObjectId _subject, _target;
    EaseFunction _ease;
    std::unique_ptr<Callbacks> _callbacks;

    // The next members are only used while the tween isn't part of a sequence: its index in the list of tweens, and the neighbouring tweens with the
    // same target.
    static constexpr std::size_t Nowhere = SIZE_MAX;
    std::size_t _place = Nowhere;
    std::uint64_t _number = 0;
    Tween* _previous = nullptr;
    Tween* _next = nullptr;
};

// All running tweens. Ended tweens stay in memory until the next update, because one of their callbacks may still be running.
class Tweens {
public:
    template <class T>
    static T& Add(std::unique_ptr<T> tween) {
        T& added = *tween;
        Adopt(std::move(tween));
        return added;
    }
    static int KillTarget(const Tracked* target, bool complete = false);
    static void KillAll();
    static bool IsTweening(const Tracked* target);

    // Advances all tweens of this update phase. Called once per frame, and for Fixed once per fixed step.
    static void Update(float seconds, float unscaledSeconds, UpdateTime time = UpdateTime::Normal);
    // Kills all tweens and releases their memory. Called when the program ends.
    static void Clear();

private:
    friend class Tween;
    friend class Sequence;
    static void Adopt(std::unique_ptr<Tween> tween);
    static std::unique_ptr<Tween> Take(Tween& tween);
    static void RemoveEnded();

    // The tweens whose targets have the same hash. So killing the tweens of one target only searches a few others.
    struct Chain {
        Tween* first;
        Tween* last;
    };
    static Chain& ChainOf(ObjectId target) { return Chains[target.Number() % Chains.size()]; }
    static void Enter(Tween& tween);
    static void Leave(Tween& tween);
    static Tween* Find(const Tracked* target, std::uint64_t newest);

    static inline std::array<Chain, 1024> Chains{};
};

}  // namespace Engine
