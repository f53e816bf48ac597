/*
 * Calculates how a base value grows with a level, using records that each cover a range of levels.
 * ScaleValue splits the levels into these ranges and passes the value through ApplyScale once for
 * each range, so that a later record builds on the result of the earlier ones. The scaling type is
 * shared by all records of a definition and decides how a range changes the value.
 */
#include "framework/stats/ValueScalingDefinition.h"

#include <set>

#include "engine/types/Type.h"
#include "framework/core/numbers/Operator.h"

namespace Orvo::Utils {

template <class T>
T ValueScalingDefinition::ScaleValue(T baseValue, int targetLevel) const {
    if (targetLevel <= 0) return baseValue;
    // Sorts a copy, because the method is const and the records may be stored in any order.
    RecordList records = _records;
    std::ranges::stable_sort(records, {}, &ValueScalingRecord::Level);
    T value = baseValue;
    for (std::size_t i = 0; i < records.size(); ++i) {
        bool isLast = i + 1 == records.size();
        int last = isLast ? targetLevel : std::min(records[i + 1].Level() - 1, targetLevel);
        // With a flat +10 from level 1 and +5 from level 4, a base of 100 at level 6 becomes 130
        // after three levels and 145 after three more. If the first record starts above the target
        // level, the count is below 1 and the base value is returned.
        int levels = last - records[i].Level() + 1;
        if (levels < 1) break;  // if two records have the same level, they and all later records are ignored
        value = ApplyScale(value, baseValue, records[i].Scale(), levels);
    }
    return value;
}

template <class T>
T ValueScalingDefinition::ApplyScale(T value, T baseValue, float scale, int levelDifference) const {
    // ScaleValue stops before it would pass less than 1, so this serves other callers.
    if (levelDifference < 1) return value;
    // The product is rounded to a float before it is widened. Five levels of 0.1 thus give exactly
    // 0.5, and a flat int value of 2 becomes 2.5 and is rounded to 2. Multiplied as doubles, the
    // sum would be slightly above 2.5 and be rounded to 3.
    double sum = static_cast<float>(levelDifference) * scale;
    auto scaled = [&]() -> double {
        switch (_scalingType) {
            case ValueScalingType::Flat: return value + sum;
            case ValueScalingType::AdditivePercentage: return value + baseValue * sum / 100;
            case ValueScalingType::Multiplier: return value * std::pow(double(scale), levelDifference);
            case ValueScalingType::AdditiveFraction: return value + baseValue * sum;
        }
        // Reached if the type holds a number that has no case above.
        throw std::out_of_range(fmt::format("There is no scaling type {}", static_cast<int>(_scalingType)));
    };
    return Operator::FromDouble<T>(scaled());
}

// The templates are defined in this file, so other files can only link the versions listed here.
template int ValueScalingDefinition::ScaleValue(int, int) const;
template float ValueScalingDefinition::ScaleValue(float, int) const;
template int ValueScalingDefinition::ApplyScale(int, int, float, int) const;
template float ValueScalingDefinition::ApplyScale(float, float, float, int) const;

void ValueScalingRecord::Describe(Engine::TypeBuilder<ValueScalingRecord>& type) {
    type.Fields<&ValueScalingRecord::_level, &ValueScalingRecord::_scale>();
    type.Saved("Lv", &ValueScalingRecord::_level);
    type.Saved("Scale", &ValueScalingRecord::_scale);
}

void ValueScalingDefinition::Describe(Engine::TypeBuilder<ValueScalingDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field<&ValueScalingDefinition::_scalingType>().FormerName("_ModifierType");
    type.Field<&ValueScalingDefinition::_records>();
    type.Saved("Type", &ValueScalingDefinition::_scalingType);
    type.Saved("Recs", &ValueScalingDefinition::_records);
    // With levels 1, 4 and 4, the first record for level 4 covers 3 - 4 + 1 = 0 levels, which ends
    // the loop in ScaleValue.
    type.Check([](const ValueScalingDefinition& scaling) -> std::string {
        std::set<int> levels;
        for (const ValueScalingRecord& record : scaling._records) {
            if (!levels.insert(record.Level()).second)
                return fmt::format("Level {} is listed twice, so nothing grows from this level on. Remove one.", record.Level());
        }
        return "";
    });
}
static const Engine::Described<ValueScalingDefinitionsTranslator> described;

}  // namespace Orvo::Utils
