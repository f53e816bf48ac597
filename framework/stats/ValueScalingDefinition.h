#pragma once

#include "framework/core/numbers/ValueScalingType.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::Utils {

// From its level on, every level adds the scale.
class ValueScalingRecord {
public:
    static void Describe(Engine::TypeBuilder<ValueScalingRecord>& type);
    ValueScalingRecord() = default;
    ValueScalingRecord(int level, float scale) : _level(level), _scale(scale) {}

    int Level() const { return _level; }
    float Scale() const { return _scale; }

private:
    int _level = 0;
    float _scale = 0;
};

// How a value grows with a level. The base value is that of level 0.
class ValueScalingDefinition : public Saving::SavedDefinition {
public:
    using RecordList = std::vector<ValueScalingRecord>;
    static void Describe(Engine::TypeBuilder<ValueScalingDefinition>& type);

    ValueScalingType ScalingType() const { return _scalingType; }
    const RecordList& Records() const { return _records; }

    // For int and float. An int is rounded after every record, halves to the even neighbour, and must fit.
    template <class T>
    T ScaleValue(T baseValue, int targetLevel) const;
    // What one record adds over so many levels. Only a multiplier builds on the value so far, the others on the base.
    template <class T>
    T ApplyScale(T value, T baseValue, float scale, int levelDifference) const;

private:
    ValueScalingType _scalingType = ValueScalingType::Flat;
    RecordList _records;
};

class ValueScalingDefinitionsTranslator : public Saving::DefinitionsTranslator<ValueScalingDefinition, ValueScalingDefinitionsTranslator> {};

}  // namespace Orvo::Utils
