/*
 * Reads the actions that designers bind to an event, and runs them when the event is dispatched.
 * The Reader checks each action while data are loaded, so that mistakes are reported with their
 * path and not first when the event happens. Run looks the action up again by its name on every
 * call, with the same FindAction as the Reader, so both choose the same actor as long as the
 * components stay the same.
 */
#include "engine/types/EngineEvent.h"

#include <fmt/ranges.h>

#include "engine/json/JsonSerializer.h"
#include "engine/objects/StageObject.h"
#include "engine/types/DidYouMean.h"
#include "engine/types/Type.h"

namespace Engine {

namespace {

// Returns the target and, if it is an object, its components.
std::vector<Object*> FindActors(Object& target) {
    // The target comes before its components, so its own action wins if a component has one of the
    // same name. Among components, the first one wins.
    std::vector<Object*> objects = {&target};
    if (auto* object = As<StageObject>(&target)) {
        for (const auto& component : object->Components()) objects.push_back(component.get());
    }
    return objects;
}

// Uses the dynamic class of the actor. A class without a description has no actions.
std::span<const TypeAction> ActionsOf(const Object& actor) {
    const Type* type = Type::Find(typeid(actor));
    return type ? std::span(type->Actions()) : std::span<const TypeAction>();
}

struct FoundAction {
    Object* actor = nullptr;
    const TypeAction* action = nullptr;
};

FoundAction FindAction(Object& target, std::string_view name) {
    for (Object* actor : FindActors(target)) {
        for (const TypeAction& action : ActionsOf(*actor)) {
            if (action.Name() == name) return {actor, &action};
        }
    }
    return {};
}

// There are three cases: the action takes no value, it gets one that the event passes, or it gets
// the one written in the data.
void RunAction(const EventAction& eventAction, std::span<const EventValue> values) {
    auto [actor, action] = FindAction(*eventAction.target, eventAction.action);
    // The component that offered the action may be gone since the data were read.
    if (!action) return;
    if (!action->Value()) return action->Run(*actor);
    if (eventAction.value.is_null()) {
        // The types must be identical: an int isn't passed to an action that takes a float.
        // Arguments passed as references are marked as void and so don't fit.
        auto fits = [&](const EventValue& value) { return *value.type == action->Value()->Class().Info(); };
        auto value = std::ranges::find_if(values, fits);
        if (value != values.end()) action->Run(*actor, value->address);
        return;
    }
    static const JsonSerializer serializer({.form = DataForm::Fields});
    // The value is converted anew for each run and handed over inside the callback, while it
    // exists.
    action->WithNewValue([&](void* value) {
        serializer.PopulateTree(eventAction.value, {*action->Value(), value});
        action->Run(*actor, value);
    });
}

}  // namespace

void EventActions::Run(std::span<const EventValue> values) const {
    for (const EventAction& eventAction : _actions) {
        // Tested right before each action, because an earlier one may have destroyed the target of
        // a later one. The error text also needs the target's name.
        if (eventAction.target)
            Guarded(fmt::format("{} of '{}'", eventAction.action, eventAction.target->Name()), [&] { RunAction(eventAction, values); });
    }
}

// Skips actions that can't be run, and reports them to designers.
class EventActions::Reader final : public ValueConverter<EventActions> {
public:
    bool CanWrite() override { return false; }
    void Write(JsonWriter&, const EventActions&) override {}

    void Read(const JsonReader& reader, EventActions& into) override {
        const Json& list = reader.Value();
        // Reading replaces earlier actions, and null means none.
        into._actions.clear();
        if (list.is_null()) return;
        if (!list.is_array()) reader.Fail("Expected a list, such as [{ \"target\": \"#Lamp\", \"action\": \"SetActive\", \"value\": true }].");
        for (std::size_t i = 0; i < list.size(); ++i) {
            JsonReader element = reader.Element(i, list[i]);
            // A mistake in one element drops that action only; the others are still read.
            element.Guard([&] {
                auto eventAction = element.Read<EventAction>();
                if (IsValidAction(element, eventAction, into)) into._actions.push_back(std::move(eventAction));
            });
        }
    }

private:
    static bool IsValidAction(const JsonReader& reader, const EventAction& eventAction, const EventActions& event) {
        if (!eventAction.target && reader.Value().contains("target")) return false;  // the missing target was already reported
        // Without a "target" member nothing has been reported yet, so it is done here. Fail
        // doesn't return, so the code below has a target.
        if (!eventAction.target) reader.Fail("The action has no target. Set one, such as \"#Lamp\".");
        const TypeAction* action = FindAction(*eventAction.target, eventAction.action).action;
        if (!action) FailToFind(reader, eventAction);
        if (!action->Value() && !eventAction.value.is_null()) reader.Fail(fmt::format("'{}' takes no value.", eventAction.action));
        if (!action->Value()) return true;
        if (!eventAction.value.is_null()) {
            const Json& value = reader.Value()["value"];
            // A trial: the converted value is thrown away. It reports a wrong value now, under the
            // path of "value"; RunAction converts it again later.
            action->WithNewValue([&](void* newValue) { reader.Member("value", value).Read(*action->Value(), newValue); });
            return true;
        }
        auto fits = [&](const std::type_info* type) { return *type == action->Value()->Class().Info(); };
        // Without a value of its own, the action depends on the event. An action that takes a
        // float can't be bound to an event that passes just an int.
        if (std::ranges::none_of(event._valueTypes, fits)) reader.Fail(fmt::format("'{}' needs a value.", eventAction.action));
        return true;
    }

    // Being noreturn, it lets IsValidAction use the action afterwards without another test for
    // null.
    [[noreturn]] static void FailToFind(const JsonReader& reader, const EventAction& eventAction) {
        std::vector<std::string> actions;
        for (Object* actor : FindActors(*eventAction.target)) {
            for (const TypeAction& action : ActionsOf(*actor)) actions.push_back(action.Name());
        }
        std::string remedy = DidYouMean(eventAction.action, actions);
        if (remedy.empty() && !actions.empty()) remedy = fmt::format(" It can do {}.", fmt::join(actions, ", "));
        reader.Fail(fmt::format("'{}' can't do '{}'.{}", eventAction.target->Name(), eventAction.action, remedy));
    }
};

void EventAction::Describe(TypeBuilder<EventAction>& type) { type.Fields<&EventAction::target, &EventAction::action, &EventAction::value>(); }
void EventActions::Describe(TypeBuilder<EventActions>& type) {
    // The Reader handles reading only. Writing is left to the member registered below, which
    // stores the plain list.
    type.Convert(std::make_shared<Reader>());
    type.OnlyField(&EventActions::_actions);
}

}  // namespace Engine
