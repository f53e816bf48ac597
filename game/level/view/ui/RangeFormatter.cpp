// Formats a tower's range as a word, as in its window during a level, followed by the exact number:
//
//     {"$type": "RangeFormatterDefinition", "unit": "Units/Percent", "multiplyBy100": true}
#include "engine/types/Type.h"
#include "framework/core/localization/NumberFormatterDefinition.h"
#include "game/level/view/ui/TowerInfo.h"

namespace Entities::Level {

class RangeFormatterDefinition : public Orvo::Localization::NumberFormatterDefinition {
public:
    std::string FormatValue(float value) const override { return FormatValue(static_cast<double>(value)); }
    std::string FormatValue(double value) const override {
        return fmt::format("{} {}", TowerStatsDisplay::DescribeRange(static_cast<float>(value)), NumberFormatterDefinition::FormatValue(value));
    }
};
static const Engine::Described<RangeFormatterDefinition> described;

}  // namespace Entities::Level
