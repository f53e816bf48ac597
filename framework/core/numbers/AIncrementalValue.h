#pragma once

#include <algorithm>
#include <vector>

#include "framework/core/time/UTimeSpan.h"

namespace Entities::Utils {

// A value that grows with the level. Each entry defines the increment per level from its level on: with +5 from level 1 and +10 from level
// 5, level 4 has 20 and level 5 has 30. If two entries have the same level, the first of them and all later ones are ignored.
template <class T>
class AIncrementalValue {
public:
    struct LevelData {
        static void Describe(auto& type) { type.template Both<&LevelData::Level, &LevelData::Increment>(); }

        int Level = 1;
        T Increment{};
    };

    static void Describe(Engine::TypeBuilder<AIncrementalValue>& type) {
        type.template Both<&AIncrementalValue::_levelData>();
        type.AfterLoad(&AIncrementalValue::Sort).AfterRead(&AIncrementalValue::Sort);
    }

    AIncrementalValue() = default;
    explicit AIncrementalValue(std::vector<LevelData> levelData) : _levelData(std::move(levelData)) { Sort(); }

    T GetAmount(int level) const { return SumUpTo(_levelData, level); }
    // Returns the sum of the increments of all levels up to this one. levelData must be sorted by level.
    static T SumUpTo(const auto& levelData, int level) {
        T amount{};
        for (std::size_t i = 0; i < levelData.size(); ++i) {
            bool isLast = i + 1 == levelData.size();
            int last = isLast ? level : std::min(levelData[i + 1].Level - 1, level);
            int levels = last - levelData[i].Level + 1;
            if (levels < 1) break;
            amount = amount + levelData[i].Increment * levels;
        }
        return amount;
    }

private:
    void Sort() { std::ranges::stable_sort(_levelData, {}, &LevelData::Level); }

    std::vector<LevelData> _levelData;
};

using IncrementalIntValue = AIncrementalValue<int>;
using IncrementalTimeSpanValue = AIncrementalValue<Orvo::DataStructures::UTimeSpan>;

}  // namespace Entities::Utils
