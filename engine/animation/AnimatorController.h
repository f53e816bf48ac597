#pragma once

#include <map>

#include "engine/animation/AnimationClip.h"

namespace Engine {

// A parameter that controls an animator, with its initial value: a flag, a number, or a trigger, which is reset after one use.
struct AnimatorParameter {
    enum class Kind : std::uint8_t { Flag, Number, Trigger };
    Kind kind = Kind::Flag;
    float value = 0;

    friend void WriteJson(JsonWriter& writer, const AnimatorParameter& parameter);
    friend void ReadJson(const JsonReader& reader, AnimatorParameter& parameter);
    bool operator==(const AnimatorParameter&) const = default;
};

// A condition, written as "shoot", "!isOpen", "speed > 0.5" or "speed < 0.5".
struct AnimatorCondition {
    enum class Test : std::uint8_t { Set, NotSet, More, Less };
    std::string parameter;
    Test test = Test::Set;
    float limit = 0;

    bool Holds(float value) const;
    friend void WriteJson(JsonWriter& writer, const AnimatorCondition& condition);
    friend void ReadJson(const JsonReader& reader, AnimatorCondition& condition);
    bool operator==(const AnimatorCondition&) const = default;
};

struct AnimatorTransition {
    static void Describe(TypeBuilder<AnimatorTransition>& type);
    std::string to;
    std::vector<AnimatorCondition> when;  // the conditions, which must all be met
    // How often the clip must be played before the transition; if empty, 0 for a transition with conditions, otherwise 1.
    std::optional<float> after;
    float fade = 0;  // the duration of the fade to the new state, in seconds
};

struct AnimatorState {
    static void Describe(TypeBuilder<AnimatorState>& type);
    std::string name;
    Ref<AnimationClip> clip;  // if null, the state has the pose that designers gave the object
    float speed = 1;
    std::string speedParameter;  // the name of a parameter whose value multiplies the speed
    std::vector<AnimatorTransition> transitions;
};

// The states of an animator and the transitions between them. An animator begins in the first state.
class AnimatorController : public DataSheet {
public:
    static void Describe(TypeBuilder<AnimatorController>& type);

    const std::vector<AnimatorState>& States() const { return _states; }
    const AnimatorState* FindState(std::string_view name) const;
    const std::map<std::string, AnimatorParameter, std::less<>>& Parameters() const { return _parameters; }
    const std::vector<AnimatorTransition>& FromAny() const { return _fromAny; }
    // Returns the clips of all states, each once.
    std::vector<Ref<AnimationClip>> Clips() const;

private:
    void Check();

    std::map<std::string, AnimatorParameter, std::less<>> _parameters;
    std::vector<AnimatorState> _states;
    std::vector<AnimatorTransition> _fromAny;  // transitions that are possible in every state; they are checked before those of the current state
};

}  // namespace Engine
