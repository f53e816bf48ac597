#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/time/DateTimeHelper.h"

namespace Orvo::Localization {

// Formats durations for players.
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

// Shows the two largest units, localized and without zeros: 8 d 4 h. Rounds up, so that 0 s is only shown at the end.
class TranslatedTimeFormatter : public ATimeFormatter {
public:
    static void Describe(Engine::TypeBuilder<TranslatedTimeFormatter>& type);
    std::string Format(TimeSpan timeSpan) const override;

private:
    EngineLocalizedString _days, _hours, _minutes, _seconds;  // each with the placeholder {VALUE}
    bool _isShort = false;                                    // leaves out the second unit if the first number has two digits
};

}  // namespace Orvo::Localization
