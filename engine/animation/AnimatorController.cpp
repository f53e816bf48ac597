/*
 * Reads, writes and checks the data of a state machine. Parameters and conditions have a compact
 * JSON form, in which the type or the text of the value tells their kind. After loading, Check
 * makes sure that the names used by transitions and speeds exist, so that an animator can look up
 * parameters without handling missing ones. FindState and Clips then give animators access to the
 * states and their clips.
 */
#include "engine/animation/AnimatorController.h"

#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

namespace Engine {

void WriteJson(JsonWriter& writer, const AnimatorParameter& parameter) {
    using Kind = AnimatorParameter::Kind;
    // Only the kind of a trigger is written. Its value is lost, and reading sets it to 0.
    if (parameter.kind == Kind::Trigger) writer.Text("trigger");
    if (parameter.kind == Kind::Flag) writer.Bool(parameter.value != 0);
    if (parameter.kind == Kind::Number) writer.Number(parameter.value);
}

void ReadJson(const JsonReader& reader, AnimatorParameter& parameter) {
    using Kind = AnimatorParameter::Kind;
    const Json& json = reader.Value();
    // The JSON type decides the kind: false is a flag that starts at 0, and 0 is a number. Strings
    // other than "trigger" end up in the last branch and are read as a number.
    if (json.is_boolean()) parameter = {Kind::Flag, json.get<bool>() ? 1.0f : 0.0f};
    else if (json == "trigger") parameter = {Kind::Trigger, 0};
    else parameter = {Kind::Number, reader.Read<float>()};
}

bool AnimatorCondition::Holds(float value) const {
    switch (test) {
        case Test::Set: return value != 0;
        case Test::NotSet: return value == 0;
        // The limit itself doesn't count: "speed > 2" fails at exactly 2, and so does "speed < 2".
        case Test::More: return value > limit;
        case Test::Less: return value < limit;
    }
    return false;
}

void WriteJson(JsonWriter& writer, const AnimatorCondition& condition) {
    using Test = AnimatorCondition::Test;
    switch (condition.test) {
        case Test::Set: return writer.Text(condition.parameter);
        case Test::NotSet: return writer.Text("!" + condition.parameter);
        case Test::More: return writer.Text(fmt::format("{} > {}", condition.parameter, condition.limit));
        case Test::Less: return writer.Text(fmt::format("{} < {}", condition.parameter, condition.limit));
    }
}

void ReadJson(const JsonReader& reader, AnimatorCondition& condition) {
    using Test = AnimatorCondition::Test;
    std::string text = reader.Text();
    // The first sign splits the text, so the name of a parameter can't contain < or >. Without a
    // sign, the text is a plain or negated flag or trigger.
    std::size_t sign = text.find_first_of("<>");
    if (sign == std::string::npos) {
        bool isNegated = text.starts_with('!');
        // isNegated also serves as the number of characters to skip: "!grounded" becomes NotSet
        // for "grounded".
        condition = {text.substr(isNegated), isNegated ? Test::NotSet : Test::Set};
        return;
    }
    // With these arguments, parse returns a discarded value instead of throwing, so bad text fails
    // the test for a number below, with a message that shows the condition.
    Json limit = Json::parse(text.substr(sign + 1), nullptr, false);
    if (!limit.is_number()) reader.Fail(fmt::format("Expected a number behind the sign: '{}'.", text));
    // Removes the spaces before the sign. In "speed > 0.5" the sign is at 6 and the last other
    // character at 4, so the name is the first 5 characters. "speed>0.5" gives the same result.
    std::size_t end = text.find_last_not_of(' ', sign - 1);
    condition = {text.substr(0, end + 1), text[sign] == '>' ? Test::More : Test::Less, limit.get<float>()};
}

void AnimatorTransition::Describe(TypeBuilder<AnimatorTransition>& type) {
    type.Fields<&AnimatorTransition::to, &AnimatorTransition::when, &AnimatorTransition::after, &AnimatorTransition::fade>();
}

void AnimatorState::Describe(TypeBuilder<AnimatorState>& type) {
    using Self = AnimatorState;
    type.Fields<&Self::name, &Self::clip, &Self::speed, &Self::speedParameter, &Self::transitions>();
}

void AnimatorController::Describe(TypeBuilder<AnimatorController>& type) {
    type.Fields<&AnimatorController::_parameters, &AnimatorController::_states, &AnimatorController::_fromAny>();
    type.AfterLoad(&AnimatorController::Check);
}

const AnimatorState* AnimatorController::FindState(std::string_view name) const {
    // If two states share a name, the first one is found. The result points into _states, so it
    // becomes invalid if that vector is changed.
    auto found = std::ranges::find(_states, name, &AnimatorState::name);
    return found == _states.end() ? nullptr : &*found;
}

std::vector<Ref<AnimationClip>> AnimatorController::Clips() const {
    std::vector<Ref<AnimationClip>> clips;
    for (const AnimatorState& state : _states) {
        // Several states may play the same clip, for example at different speeds, but it is listed
        // once. States without a clip are left out.
        if (state.clip && std::ranges::find(clips, state.clip) == clips.end()) clips.push_back(state.clip);
    }
    return clips;
}

// Throws if the data name a state or a parameter that doesn't exist.
void AnimatorController::Check() {
    // Animators read the parameters of conditions with at(), which would throw in the middle of a
    // frame if a name were missing. Checking here moves that error to loading.
    auto checkParameter = [this](const std::string& name) {
        if (!_parameters.contains(name)) throw std::runtime_error(fmt::format("There is no parameter '{}'", name));
    };
    auto checkTransition = [&](const AnimatorTransition& transition) {
        if (!FindState(transition.to)) throw std::runtime_error(fmt::format("There is no state '{}'", transition.to));
        for (const AnimatorCondition& condition : transition.when) checkParameter(condition.parameter);
    };
    std::ranges::for_each(_fromAny, checkTransition);
    for (const AnimatorState& state : _states) {
        // An empty name means that the speed of the state doesn't depend on a parameter.
        if (!state.speedParameter.empty()) checkParameter(state.speedParameter);
        std::ranges::for_each(state.transitions, checkTransition);
    }
}

}  // namespace Engine
