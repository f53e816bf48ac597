#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/time/DateTimeHelper.h"

namespace Orvo::Localization {

// Turns a duration into the text that players see.
class ATimeFormatter : public Engine::DataSheet {
public:
    virtual std::string Format(TimeSpan timeSpan) const = 0;
};

class TimeFormatter : public ATimeFormatter {
public:
    static void Describe(Engine::TypeBuilder<TimeFormatter>& type);
    std::string Format(TimeSpan timeSpan) const override { return Utils::DateTimeHelper::ToFormattedString(timeSpan, DisplayFormat, Divider); }

    Utils::TimeDisplayFormat DisplayFormat = Utils::TimeDisplayFormat::HighestTwo;
    std::string Divider;
};

}  // namespace Orvo::Localization
