#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/text/FormatHelper.h"

namespace Orvo::Localization {

// Turns a number into the text that players see.
class ABaseNumberFormatterDefinition : public Engine::DataSheet {
public:
    virtual std::string FormatValue(int value) const = 0;
    virtual std::string FormatValue(float value) const = 0;
    virtual std::string FormatValue(double value) const = 0;
};

// Plain digits where there is no formatter.
template <class T>
std::string FormatNumber(T value, const ABaseNumberFormatterDefinition* formatter) {
    return formatter ? formatter->FormatValue(value) : Utils::FormatHelper::FormatNumber(value);
}

}  // namespace Orvo::Localization
