#pragma once

#include "framework/stats/attributes/AttributeFields.h"

namespace Entities::Level {

using Orvo::Attributes::AttributeGrowthType;

// An attribute that grows with the level. Each entry defines the growth per level from its level on. T is int or float.
template <class T>
class LevelableAttributeField : public Orvo::Attributes::AGrowingAttributeField<T> {
public:
    struct LevelData {
        static void Describe(Engine::TypeBuilder<LevelData>& type);
        int Level = 1;
        T Increment = 0;
    };
    static void Describe(Engine::TypeBuilder<LevelableAttributeField>& type);
    explicit LevelableAttributeField(Orvo::Attributes::AttributeDefinition* definition = nullptr, std::vector<LevelData> levelData = {})
        : Orvo::Attributes::AGrowingAttributeField<T>(definition), _levelData(std::move(levelData)) {}

    T GetTypedValue(int level) const override;
    T GetLevelIncrementValue(int level) const override;

private:
    T Grow(T value, T increment, int levels) const;

    // Linear adds the increment for each level, Exponential multiplies by 1 + increment for each level.
    AttributeGrowthType _growthType = AttributeGrowthType::Linear;
    T _baseValue = 0;                   // value before the first increment; only used for exponential growth
    std::vector<LevelData> _levelData;  // the increments per level; each entry applies from its level on
};

class IntLevelableAttributeField : public LevelableAttributeField<int> {
public:
    static void Describe(Engine::TypeBuilder<IntLevelableAttributeField>& type);
    using LevelableAttributeField::LevelableAttributeField;
};
class FloatLevelableAttributeField : public LevelableAttributeField<float> {
public:
    static void Describe(Engine::TypeBuilder<FloatLevelableAttributeField>& type);
    using LevelableAttributeField::LevelableAttributeField;
};

}  // namespace Entities::Level
