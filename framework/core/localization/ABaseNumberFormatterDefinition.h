#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/text/FormatHelper.h"

namespace Orvo::Localization {

// Formats numbers for players.
class ABaseNumberFormatterDefinition : public Engine::DataSheet {
public:
    virtual std::string FormatValue(int value) const = 0;
    virtual std::string FormatValue(float value) const = 0;
    virtual std::string FormatValue(double value) const = 0;
};

// Formats a number. If formatter is null, uses the default format.
template <class T>
std::string FormatNumber(T value, const ABaseNumberFormatterDefinition* formatter) {
    return formatter ? formatter->FormatValue(value) : Utils::FormatHelper::FormatNumber(value);
}

}  // namespace Orvo::Localization
