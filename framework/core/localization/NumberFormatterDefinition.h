#pragma once

#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/numbers/MathHelper.h"

namespace Orvo::Localization {

// Formats numbers as designers configure it: "+12.5%", "1,250" or "3.4M".
class NumberFormatterDefinition : public ABaseNumberFormatterDefinition {
public:
    using RoundingMode = Utils::MathHelper::RoundingMode;

    static void Describe(Engine::TypeBuilder<NumberFormatterDefinition>& type);

    std::string FormatValue(int value) const override { return FormatValue(static_cast<double>(value)); }
    std::string FormatValue(float value) const override;
    std::string FormatValue(double value) const override;

    std::string Prefix;
    std::string Suffix;
    EngineLocalizedString Unit;  // localized, placed after the suffix
    bool UseThousandsSeparator = true;
    RoundingMode Rounding = RoundingMode::Nearest;
    int MinDecimalDigits = 0;
    int MaxDecimalDigits = 2;
    bool ForceSign = false;               // writes "+" before positive numbers
    bool MultiplyBy100 = false;           // for fractions that are shown as percentages
    bool UseLargeNumberNotation = false;  // writes 1,500,000 as 1.5M

private:
    template <class T>
    std::string Format(T value) const;
};

}  // namespace Orvo::Localization
