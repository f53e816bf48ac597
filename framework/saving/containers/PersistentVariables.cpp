/*
 * Converts date variables to and from text, and lets a saved object act on the dirty flag of the
 * variable that holds it. The object has no flag of its own: it passes calls on to its variable,
 * and reports NoChange while it has none.
 */
#include "framework/saving/containers/PersistentVariables.h"

#include "engine/types/Type.h"

namespace Orvo::Saving {

// Writes the bare text without using the serializer. ParseData must accept the same format.
std::string PersistentDateTimeVariable::SerializeData(const Engine::JsonSerializer&) { return _value.ToInvariantText(); }

void PersistentDateTimeVariable::ParseData(std::string_view data, const Engine::JsonSerializer&) {
    std::optional<DateTime> time = DateTime::Parse(data);
    // Throws before the assignment, so that an unreadable text leaves the current value in place,
    // as the base class demands.
    if (!time) throw std::invalid_argument(fmt::format("'{}' is no date", data));
    _value = *time;
}

void APersistentVariableSaveObjectDirty::SetDirty(DirtyFlag flag) {
    if (_persistentDataContainer) _persistentDataContainer->SetDirty(flag);
}
void APersistentVariableSaveObjectDirty::ClearDirty() {
    if (_persistentDataContainer) _persistentDataContainer->ClearDirty();
}
DirtyFlag APersistentVariableSaveObjectDirty::DirtyFlagValue() const {
    return _persistentDataContainer ? _persistentDataContainer->DirtyFlagValue() : DirtyFlag::NoChange;
}

static const Engine::Described<PersistentBoolVariable, PersistentIntVariable, PersistentLongVariable, PersistentFloatVariable,
                               PersistentDoubleVariable, PersistentStringVariable, PersistentDateTimeVariable, PersistentIntListVariable,
                               PersistentLongListVariable, PersistentFloatListVariable, PersistentDoubleListVariable, PersistentStringListVariable>
    described;

}  // namespace Orvo::Saving
