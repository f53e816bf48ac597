/*
 * Runs a state machine over the clips of a controller and poses the object accordingly. In each
 * late frame, Advance either enters the requested state or moves the current one forward, sends
 * its events and follows at most one transition. Enter is the common way into a state, and the
 * pose is recalculated only if the time or the fade has changed. Parameters and progress belong to
 * the animator, while states and transitions are pointers into the controller, so a new controller
 * requires a Rebind.
 */
#include "engine/animation/Animator.h"

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/objects/Fetch.h"
#include "engine/types/Type.h"

namespace Engine {

void Animator::Describe(TypeBuilder<Animator>& type) {
    type.Fields<&Animator::_controller, &Animator::Speed>();
    type.Field("unscaled", &Animator::IsUnscaled);
}

void Animator::SetController(AnimatorController* controller) {
    _controller = controller;
    Rebind();
}

void Animator::OnEnable() {
    // An animator that is already bound keeps its state and parameters, and so continues where it
    // was disabled.
    if (!_isBound) Rebind();
}

void Animator::OnLateFrame() {
    PrefetchNext();
    Advance(static_cast<float>(IsUnscaled ? Time::UnscaledDelta() : Time::Delta()));
}

// Prefetches the data of the next animator into the CPU's cache. Animators are updated in nearly the same order in each frame, so the order of the
// last frame predicts the next one.
void Animator::PrefetchNext() const {
    struct Entry {
        const Animator* animator;
        std::array<std::span<const std::byte>, 2> pose;
    };
    static std::vector<Entry> order;
    static std::int64_t frame = 0;
    static std::size_t next = 0;
    // The first animator of a frame starts again at the front of the list. Entries from next
    // onwards still come from an earlier frame and serve as the prediction.
    if (std::exchange(frame, Time::FrameCount()) != Time::FrameCount()) next = 0;
    if (next == order.size()) order.emplace_back();
    order[next++] = {this, _pose.MemoryToPrefetch()};
    // As next was already increased, this is the animator five places after the current one, and
    // the pose below is three places after it. The entries hold copies of the memory spans, so a
    // pose can be prefetched without reading its animator.
    if (next + 4 < order.size()) Prefetch(order[next + 4].animator, sizeof(Animator));
    if (next + 2 < order.size()) {
        for (auto memory : order[next + 2].pose) Prefetch(memory.data(), memory.size());
    }
}

void Animator::Rebind() {
    _isBound = true;
    _state = nullptr;
    // A pending request points to a state of the previous controller, so it is dropped together
    // with _state.
    _request.reset();
    _progress = {};
    _fadeLength = 0;
    _pose.Bind(GetObject(), _controller ? _controller->Clips() : std::vector<Ref<AnimationClip>>());
    if (!_controller) return;
    // Copies the initial values, so that animators sharing a controller can change their
    // parameters independently.
    _parameters = _controller->Parameters();
    if (!_controller->States().empty()) Enter(_controller->States().front(), 0, 0);
}

void Animator::CrossFade(std::string_view name, float seconds, std::optional<float> normalisedTime) {
    if (!_isBound) Rebind();
    const AnimatorState* state = _controller ? _controller->FindState(name) : nullptr;
    // Only stores the request, which the next Advance carries out. A later valid request replaces
    // this one, while an unknown name leaves it in place.
    if (state) _request = Request{state, seconds, normalisedTime};
    else Log::Warning(fmt::format("{} has no state '{}'", GetObject().Path(), name), this);
}

bool Animator::HasParameter(std::string_view name) const { return _controller && _controller->Parameters().contains(name); }

float Animator::GetFloat(std::string_view name) const {
    auto found = _parameters.find(name);
    return found == _parameters.end() ? 0 : found->second.value;
}

void Animator::Set(std::string_view name, float value) {
    // Binding has to come first, because a later Rebind would overwrite the new value with the
    // initial one.
    if (!_isBound) Rebind();
    auto found = _parameters.find(name);
    if (found != _parameters.end()) found->second.value = value;
    else Log::Warning(fmt::format("{} has no parameter '{}'", GetObject().Path(), name), this);
}

// Returns true if this animator may change its pose in this frame. In a crowd of more than 800 animators they take turns, because nobody notices a
// skipped pose there.
static bool MayChangePose() {
    constexpr int PosesPerFrame = 800;
    static std::int64_t frame = 0, requests = 0, framesPerPose = 1;
    if (frame != Time::FrameCount()) {
        frame = Time::FrameCount();
        // Uses the number of requests counted since the last update of this value: 2000 requests
        // give 1 + 2000 / 800 = 3, so an animator gets its turn in every third frame.
        framesPerPose = 1 + std::exchange(requests, 0) / PosesPerFrame;
    }
    // Adding the frame number moves the turn along. With 3 frames per pose, the request at
    // position 4 is refused in frame 10 (14 % 3 = 2) and granted in frame 11 (15 % 3 = 0).
    return (requests++ + frame) % framesPerPose == 0;
}

void Animator::Advance(float seconds) {
    if (!_isBound) Rebind();
    if (!_controller || !_state) return;
    if (std::optional<Request> request = std::exchange(_request, std::nullopt)) {
        // A newly entered state isn't advanced in this call, so its first pose is exactly the
        // requested start.
        if (request->state != _state || request->start) Enter(*request->state, request->fade, request->start.value_or(0));
    } else {
        _progress.Advance(seconds * Speed * SpeedOfState());
        _faded += seconds;
        _progress.SendEvents(*this);
        // Event handlers can destroy this animator or change its controller, so both are checked
        // before the state is used again.
        if (IsDestroyed() || !_controller || !_state) return;
        FollowTransitions();
    }
    // Setting the length to 0 marks the end of the fade, which IsInTransition reports.
    if (_faded >= _fadeLength) _fadeLength = 0;
    float time = _progress.Clip() ? _progress.TimeInClip() : 0, fade = _fadeLength > 0 ? _faded / _fadeLength : 1;
    bool isShown = time == _shownTime && fade == _shownFade;  // true after the end of a clip, and while the game's time stands still
    // The order of the tests matters: unchanged poses don't count as requests in MayChangePose,
    // and a call with 0 seconds is applied without waiting for a turn. A refused pose leaves
    // _shownTime as it is, so it is tried again in the next frame.
    if (isShown || (seconds > 0 && !MayChangePose())) return;
    _shownTime = time;
    _shownFade = fade;
    _pose.Show(_progress.Clip(), time, fade);
}

// The state must be stored in the controller, because its address is kept. Setting _shownTime to
// -1 forces a new pose even if the new clip starts at the time shown last.
void Animator::Enter(const AnimatorState& state, float fade, float normalisedTime) {
    if (fade > 0) _pose.BeginFade();
    _fadeLength = fade;
    _faded = 0;
    _shownTime = -1;
    _state = &state;
    _progress.Begin(state.clip.Get(), state.clip && state.clip->Loops(), normalisedTime);
}

float Animator::SpeedOfState() const { return _state->speedParameter.empty() ? _state->speed : _state->speed * GetFloat(_state->speedParameter); }

void Animator::FollowTransitions() {
    const AnimatorTransition* transition = FindTransition();
    if (!transition) return;
    // Triggers are used up only by the transition that is taken. Until then they stay set, so a
    // trigger can wait for a state that reacts to it.
    for (const AnimatorCondition& condition : transition->when) {
        AnimatorParameter& parameter = _parameters.at(condition.parameter);
        if (parameter.kind == AnimatorParameter::Kind::Trigger) parameter.value = 0;
    }
    if (const AnimatorState* next = _controller->FindState(transition->to)) Enter(*next, transition->fade, 0);
}

const AnimatorTransition* Animator::FindTransition() const {
    // Transitions from any state take precedence over those of the current state, and within a
    // list the first one that is due wins.
    for (const AnimatorTransition& transition : _controller->FromAny()) {
        if (IsDue(transition) && (transition.to != _state->name || HasTrigger(transition))) return &transition;
    }
    for (const AnimatorTransition& transition : _state->transitions) {
        if (IsDue(transition)) return &transition;
    }
    return nullptr;
}

// Returns true if a trigger caused the transition. Only a trigger may restart the current state, because a flag would restart it in every frame.
bool Animator::HasTrigger(const AnimatorTransition& transition) const {
    return std::ranges::any_of(transition.when, [&](const AnimatorCondition& condition) {
        return _parameters.at(condition.parameter).kind == AnimatorParameter::Kind::Trigger;
    });
}

bool Animator::IsDue(const AnimatorTransition& transition) const {
    // Without a time, a transition with conditions is due as soon as they hold, and one without
    // conditions at the end of the clip. A value of 2.5 waits for two and a half rounds, because
    // NormalisedTime continues to increase.
    float rounds = transition.after.value_or(transition.when.empty() ? 1 : 0);
    return NormalisedTime() >= rounds && std::ranges::all_of(transition.when, [&](const AnimatorCondition& condition) {
               return condition.Holds(_parameters.at(condition.parameter).value);
           });
}

}  // namespace Engine
