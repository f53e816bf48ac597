#pragma once

#include "engine/animation/AnimatedPose.h"
#include "engine/animation/AnimatorController.h"

namespace Engine {

// Animates its object and all descendants through the states of a controller. Requested states are shown at the end of the frame's update. The
// animation pauses while the component is disabled.
class Animator : public Component {
public:
    static void Describe(TypeBuilder<Animator>& type);

    float Speed = 1;
    bool IsUnscaled = false;  // if true, the animation also continues while the game is paused

    AnimatorController* Controller() const { return _controller.Get(); }
    void SetController(AnimatorController* controller);

    // Switches to a state. If it is already playing, it continues, unless normalisedTime is given: 0 is the start of the clip, 1 its end.
    void Play(std::string_view state, std::optional<float> normalisedTime = {}) { CrossFade(state, 0, normalisedTime); }
    void CrossFade(std::string_view state, float seconds, std::optional<float> normalisedTime = {});
    std::string_view CurrentState() const { return _controller && _state ? std::string_view(_state->name) : ""; }
    // Returns the playing position in the clip: 0 is the start and 1 the end. The number continues to increase after that, also if the clip is
    // repeated.
    double NormalisedTime() const { return _progress.NormalisedTime(); }
    // Returns true while the animator fades into a state, or hasn't shown the requested state yet.
    bool IsInTransition() const { return _request || _fadeLength > 0; }

    bool HasParameter(std::string_view name) const;
    void SetTrigger(std::string_view name) { Set(name, 1); }
    void SetBool(std::string_view name, bool value) { Set(name, value ? 1 : 0); }
    void SetFloat(std::string_view name, float value) { Set(name, value); }
    bool GetBool(std::string_view name) const { return GetFloat(name) != 0; }
    float GetFloat(std::string_view name) const;

    // Resets the state and the parameters, and searches again for the properties that the clips animate.
    void Rebind();
    // Advances the animation. With 0 seconds, only applies what was requested since the last call.
    void Advance(float seconds);

protected:
    void OnEnable() override;
    void OnLateFrame() override;
    int ExecutionOrder() const override { return -1000; }  // runs first, so that components that follow a moving part read its new position

private:
    void PrefetchNext() const;
    struct Request {
        const AnimatorState* state;
        float fade;
        std::optional<float> start;
    };
    void Set(std::string_view name, float value);
    void Enter(const AnimatorState& state, float fade, float normalisedTime);
    void FollowTransitions();
    const AnimatorTransition* FindTransition() const;
    bool IsDue(const AnimatorTransition& transition) const;
    bool HasTrigger(const AnimatorTransition& transition) const;
    float SpeedOfState() const;

    Ref<AnimatorController> _controller;
    std::map<std::string, AnimatorParameter, std::less<>> _parameters;
    const AnimatorState* _state = nullptr;  // the current state, which is stored in the controller
    std::optional<Request> _request;
    ClipProgress _progress;
    AnimatedPose _pose;
    float _fadeLength = 0;
    float _faded = 0;
    bool _isBound = false;
    // The time in the clip and the progress of the fade (0 to 1) at which the pose was calculated last. The time is negative if the state is new.
    float _shownTime = -1;
    float _shownFade = 1;
};

}  // namespace Engine
