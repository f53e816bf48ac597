/*
 * Computes an attribute's value at a level from entries that each give the growth per level over a
 * span of levels. GetTypedValue walks the spans in order and passes the running value through
 * Grow, while GetLevelIncrementValue only looks up the increment in force at one level.
 */
#include "game/level/fight/attributes/LevelableAttributeFields.h"

#include "engine/types/Type.h"
#include "framework/core/numbers/Operator.h"

namespace Entities::Level {

// Returns the value after the growth of all levels up to this one. Each entry applies until the level of the next entry. The first entry always
// starts at level 1. The entries must be sorted by level, otherwise some of them are ignored.
template <class T>
T LevelableAttributeField<T>::GetTypedValue(int level) const {
    // Linear growth starts from 0, so the first increment is also the value at level 1.
    T value = _growthType == AttributeGrowthType::Exponential ? _baseValue : T(0);
    int lastGrownLevel = 0;
    for (std::size_t i = 0; i < _levelData.size(); ++i) {
        // The last level that this entry covers. With linear entries {1, 10} and {5, 2}, level 6
        // takes four steps of 10 and two of 2, which gives 44.
        int end = i + 1 < _levelData.size() ? std::min(_levelData[i + 1].Level - 1, level) : level;
        // Stops once the requested level is reached. A level of 0 or less ends here at once and
        // keeps the start value.
        if (end <= lastGrownLevel) break;
        value = Grow(value, _levelData[i].Increment, end - std::exchange(lastGrownLevel, end));
    }
    return value;
}

template <class T>
T LevelableAttributeField<T>::Grow(T value, T increment, int levels) const {
    // With an increment of 0.1, two levels turn 100 into 121.
    if (_growthType == AttributeGrowthType::Exponential) return Orvo::Utils::Operator::Multiply(value, std::pow(1 + double(increment), levels));
    return value + increment * static_cast<T>(levels);
}

template <class T>
T LevelableAttributeField<T>::GetLevelIncrementValue(int level) const {
    T increment = 0;
    for (const LevelData& from : _levelData) {
        // Relies on the sorting too. Below the level of the first entry the result is 0.
        if (from.Level > level) break;
        increment = from.Increment;
    }
    return increment;
}

template <class T>
void LevelableAttributeField<T>::LevelData::Describe(Engine::TypeBuilder<LevelData>& type) {
    type.template Fields<&LevelData::Level, &LevelData::Increment>();
    type.Saved("Lv", &LevelData::Level);
    type.Saved("Inc", &LevelData::Increment);
}

template <class T>
void LevelableAttributeField<T>::Describe(Engine::TypeBuilder<LevelableAttributeField>& type) {
    type.template Base<Orvo::Attributes::AAttributeField<T>>();
    type.template Fields<&LevelableAttributeField::_growthType, &LevelableAttributeField::_baseValue, &LevelableAttributeField::_levelData>();
    type.Saved("GrowthType", &LevelableAttributeField::_growthType);
    type.Saved("Value", &LevelableAttributeField::_baseValue);
    type.Saved("LevelData", &LevelableAttributeField::_levelData).Replace();
}

// The template bodies are visible only here, so another T needs its own instantiation to link.
template class LevelableAttributeField<int>;
template class LevelableAttributeField<float>;

void IntLevelableAttributeField::Describe(Engine::TypeBuilder<IntLevelableAttributeField>& type) {
    type.SaveName("IntLvlAttrFld").Base<LevelableAttributeField>();
}
void FloatLevelableAttributeField::Describe(Engine::TypeBuilder<FloatLevelableAttributeField>& type) {
    type.SaveName("FloatLvlAttrFld").Base<LevelableAttributeField>();
}

}  // namespace Entities::Level
