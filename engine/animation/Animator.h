#pragma once

#include "engine/animation/AnimatedPose.h"
#include "engine/animation/AnimatorController.h"

namespace Engine {

// Moves its object and all below it through the states of its controller. What is asked for shows from the end of the
// frame's update on. It holds still while it is disabled, and goes on from there.
class Animator : public Component {
public:
    static void Describe(TypeBuilder<Animator>& type);

    float Speed = 1;
    bool IsUnscaled = false;  // also moves while the game stands still

    AnimatorController* Controller() const { return _controller.Get(); }
    void SetController(AnimatorController* controller);

    // A state that is playing already goes on, unless it is told where to begin: 0 is its start, 1 its end.
    void Play(std::string_view state, std::optional<float> normalisedTime = {}) { CrossFade(state, 0, normalisedTime); }
    void CrossFade(std::string_view state, float seconds, std::optional<float> normalisedTime = {});
    std::string_view CurrentState() const { return _controller && _state ? std::string_view(_state->name) : ""; }
    double NormalisedTime() const { return _progress.NormalisedTime(); }  // beyond 1 in later rounds, and after the end
    // Fades into a state, or has yet to show the one that was asked for.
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
    void FetchNext() const;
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
    const AnimatorState* _state = nullptr;  // of the controller, which everybody shares
    std::optional<Request> _request;
    ClipProgress _progress;
    AnimatedPose _pose;
    float _fadeLength = 0;
    float _faded = 0;
    bool _isBound = false;
    bool _isSettled = false;  // shows what won't change by itself
};

}  // namespace Engine
