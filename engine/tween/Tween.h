#pragma once

#include "engine/callbacks/Action.h"
#include "engine/objects/Object.h"
#include "engine/tween/Ease.h"

namespace Engine {

enum class Loop { Restart, Yoyo };
// When in a frame it moves: with all else, after all else has moved, or with each step of the physics.
enum class UpdateTime { Normal, Late, Fixed };

// A change that takes its time. The engine owns every tween from its making to its end and moves it once per frame;
// whoever wants to steer one later keeps a Ref. It starts by itself, with the value that it finds when it begins.
//
//     _move = &Move(transform, {0, 2, 0}, 0.5f).SetEase(Ease::OutBack).OnComplete({this, &Card::OnArrived});
class Tween : public Tracked {
public:
    ~Tween() override;

    Tween& SetEase(EaseFunction ease);
    Tween& SetDelay(float seconds);
    Tween& SetLoops(int count, Loop kind = Loop::Restart);  // endless below 0
    Tween& SetTimeScale(float scale);
    Tween& SetUnscaled(bool unscaled = true);  // runs on while the game stands still
    Tween& SetUpdateTime(UpdateTime time);
    Tween& SetAutoKill(bool autoKill);         // else it stays at its end and can be played again
    // Sets the object that the tween changes. The tween ends with it. It is also the target until SetTarget is called.
    Tween& SetSubject(const Tracked& subject);
    // Sets the key by which tweens are killed together. The tween also ends with this object.
    Tween& SetTarget(const Tracked* target);

    Tween& OnStart(Action<> callback);
    Tween& OnUpdate(Action<> callback);
    Tween& OnComplete(Action<> callback);
    Tween& OnKill(Action<> callback);  // after completion and after an interruption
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
    float FullDuration() const;  // with its delay and all loops
    ObjectId Target() const { return _target; }

    // Done when it completes or is killed.
    Task<> Ended();

protected:
    explicit Tween(float duration);

    // Takes the value to start from.
    virtual void Begin() {}
    // Shows what holds at this time, which may lie before the last one.
    virtual void Show(float time) = 0;
    virtual void BeginAgain() {}

    float Duration() const { return _duration; }
    void SetDuration(float duration) { _duration = duration; }
    float Eased(float time) const { return _ease(time, _duration); }

private:
    friend class Tweens;
    friend class Sequence;
    struct Callbacks;
    Callbacks& Heard();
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

    // While it runs by itself: its place among the others, and its neighbours among those with the same target.
    static constexpr std::size_t Nowhere = SIZE_MAX;
    std::size_t _place = Nowhere;
    std::uint64_t _number = 0;
    Tween* _previous = nullptr;
    Tween* _next = nullptr;
};

// All running tweens. One that ended stays in memory until the next update, since it may be in the middle of a callback.
class Tweens {
public:
    template <class T>
    static T& Add(std::unique_ptr<T> tween) {
        T& added = *tween;
        Adopt(std::move(tween));
        return added;
    }
    static int KillTarget(const Tracked* target, bool complete = false);
    static void KillAll(bool complete = false);
    static bool IsTweening(const Tracked* target);

    // Moves those on whose time it is; the frame calls it.
    static void Update(float seconds, float unscaledSeconds, UpdateTime time = UpdateTime::Normal);
    // Kills all and frees their memory, as when the program closes.
    static void Clear();

private:
    friend class Tween;
    friend class Sequence;
    static void Adopt(std::unique_ptr<Tween> tween);
    static std::unique_ptr<Tween> Take(Tween& tween);
    static void RemoveEnded();

    // A tween with a target stands in the chain that the target's number leads to, so that killing all of one target looks
    // only at a few others.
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
