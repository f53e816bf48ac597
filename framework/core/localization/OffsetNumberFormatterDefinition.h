#pragma once

#include "framework/core/localization/NumberFormatterDefinition.h"

namespace Entities::Utils {

// Adds a constant before formatting, for example to show a level that is counted from 0.
class OffsetNumberFormatterDefinition : public Orvo::Localization::NumberFormatterDefinition {
public:
    static void Describe(Engine::TypeBuilder<OffsetNumberFormatterDefinition>& type);

    std::string FormatValue(int value) const override;
    std::string FormatValue(float value) const override { return NumberFormatterDefinition::FormatValue(Offset + value); }
    std::string FormatValue(double value) const override { return NumberFormatterDefinition::FormatValue(Offset + value); }

    float Offset = 0;
};

}  // namespace Entities::Utils
