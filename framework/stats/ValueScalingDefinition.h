#pragma once

#include "framework/core/numbers/ValueScalingType.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::Utils {

// Defines how much each level changes a value. Applies to all levels from Level on, up to the level before the Level of the next record.
class ValueScalingRecord {
public:
    static void Describe(Engine::TypeBuilder<ValueScalingRecord>& type);
    ValueScalingRecord() = default;
    ValueScalingRecord(int level, float scale) : _level(level), _scale(scale) {}

    int Level() const { return _level; }
    float Scale() const { return _scale; }

private:
    int _level = 0;    // first level to which the record applies
    float _scale = 0;  // size of the change for each level; its effect depends on the scaling type
};

// Defines how a value grows with a level. Level 0 has the base value.
class ValueScalingDefinition : public Saving::SavedDefinition {
public:
    using RecordList = std::vector<ValueScalingRecord>;
    static void Describe(Engine::TypeBuilder<ValueScalingDefinition>& type);

    ValueScalingType ScalingType() const { return _scalingType; }
    const RecordList& Records() const { return _records; }

    // Returns the value at targetLevel. T is int or float. An int is rounded after each record; halves are rounded to the even number (2.5 to 2).
    // Throws if the result is out of range.
    template <class T>
    T ScaleValue(T baseValue, int targetLevel) const;
    // Applies one record for levelDifference levels. A multiplier is applied to the current value, all other scaling types to the base value.
    template <class T>
    T ApplyScale(T value, T baseValue, float scale, int levelDifference) const;

private:
    ValueScalingType _scalingType = ValueScalingType::Flat;  // how a record changes the value
    RecordList _records;                                     // the change for each level
};

class ValueScalingDefinitionsTranslator : public Saving::DefinitionsTranslator<ValueScalingDefinition, ValueScalingDefinitionsTranslator> {};

}  // namespace Orvo::Utils
