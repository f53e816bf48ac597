#pragma once

#include <string>

#include "engine/DataSheet.h"

namespace Orvo::Localization {

// Turns a number into the text that players see.
class ABaseNumberFormatterDefinition : public Engine::DataSheet {
public:
    virtual std::string FormatValue(int value) const = 0;
    virtual std::string FormatValue(float value) const = 0;
    virtual std::string FormatValue(double value) const = 0;
};

}  // namespace Orvo::Localization
