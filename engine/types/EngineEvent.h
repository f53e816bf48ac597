#pragma once

#include <nlohmann/json.hpp>
#include <span>
#include <typeinfo>

#include "engine/Log.h"
#include "engine/callbacks/Signal.h"
#include "engine/json/Json.h"
#include "engine/objects/Object.h"

namespace Engine {

// A reaction to an event: calls an action of an object. The class of the object registers its actions in its Describe function.
struct EventAction {
    static void Describe(TypeBuilder<EventAction>& type);

    Ref<Object> target;  // an object, or a single component such as "#Lamp:Image"; an object also offers the actions of all its components
    std::string action;  // the name of the action, such as SetActive
    Json value;          // the argument of the action; if null, the action gets the value that the event passes
};

// A value that an event passes to its listeners.
struct EventValue {
    const std::type_info* type;
    const void* address;
};

// The actions that designers have bound to one event.
class EventActions {
public:
    static void Describe(TypeBuilder<EventActions>& type);
    explicit EventActions(std::span<const std::type_info* const> valueTypes) : _valueTypes(valueTypes) {}

    const std::vector<EventAction>& All() const { return _actions; }
    // Runs the actions in order. If one throws, the error is logged and the others still run. An action without a value of its own gets
    // the first one in values that has the right type.
    void Run(std::span<const EventValue> values) const;

private:
    class Reader;

    std::vector<EventAction> _actions;
    std::span<const std::type_info* const> _valueTypes;  // the types of the values that the event passes
};

// A signal to which designers can bind actions in data, without code. It is a field like others:
//
//     type.Field("onLongClick", &HoldButton::LongClicked);
//     "onLongClick": [{ "target": "#Lamp", "action": "SetActive", "value": true }]
//
// Listeners in code are notified first. An error in a listener is logged, and the others are still notified.
template <class... Args>
class EngineEvent : public Signal<Args...> {
public:
    static void Describe(TypeBuilder<EngineEvent>& type) { type.OnlyField(&EngineEvent::_actions); }

    const EventActions& Actions() const { return _actions; }

    void Dispatch(Passed<Args>... args) override {
        EventActions actions = _actions;  // because a listener may destroy this event
        auto guarded = [&](const AnyAction& listener) { Guarded("A listener of an event", [&] { listener.Call<Passed<Args>...>(args...); }); };
        this->CallListeners(guarded, args...);
        actions.Run(std::array<EventValue, sizeof...(Args)>{EventValue{TypeOf<Args>(), &args}...});
    }

private:
    // Actions get copies only: a listener may have destroyed what a reference leads to.
    template <class T>
    static constexpr const std::type_info* TypeOf() {
        return std::is_reference_v<Passed<T>> ? &typeid(void) : &typeid(T);
    }
    static constexpr std::array<const std::type_info*, sizeof...(Args)> ValueTypes{TypeOf<Args>()...};

    EventActions _actions{ValueTypes};
};

}  // namespace Engine
