#include "framework/saving/containers/PersistentVariables.h"

#include "engine/types/Type.h"

namespace Orvo::Saving {

std::string PersistentDateTimeVariable::SerializeData(const Engine::JsonSerializer&) { return _value.ToInvariantText(); }

void PersistentDateTimeVariable::ParseData(std::string_view data, const Engine::JsonSerializer&) {
    std::optional<DateTime> time = DateTime::Parse(data);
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

static const Engine::Described<PersistentBoolVariable> describedBool;
static const Engine::Described<PersistentIntVariable> describedInt;
static const Engine::Described<PersistentLongVariable> describedLong;
static const Engine::Described<PersistentFloatVariable> describedFloat;
static const Engine::Described<PersistentDoubleVariable> describedDouble;
static const Engine::Described<PersistentStringVariable> describedString;
static const Engine::Described<PersistentDateTimeVariable> describedDateTime;
static const Engine::Described<PersistentIntListVariable> describedIntList;
static const Engine::Described<PersistentLongListVariable> describedLongList;
static const Engine::Described<PersistentFloatListVariable> describedFloatList;
static const Engine::Described<PersistentDoubleListVariable> describedDoubleList;
static const Engine::Described<PersistentStringListVariable> describedStringList;

}  // namespace Orvo::Saving
