/*
 * Writes a duration as at most two neighbouring units, starting with the largest that isn't zero.
 * The seconds left over from one unit are passed on to the next smaller one.
 */
#include "framework/core/localization/TimeFormatter.h"

#include "engine/types/Type.h"

namespace Orvo::Localization {

void TimeFormatter::Describe(Engine::TypeBuilder<TimeFormatter>& type) {
    type.Field("format", &TimeFormatter::DisplayFormat);
    type.Field<&TimeFormatter::Divider>();
}

std::string TranslatedTimeFormatter::Format(TimeSpan timeSpan) const {
    // Rounding comes before the split, so 59.5 s becomes one minute and not 60 seconds. Negative
    // durations count as 0.
    std::int64_t secondsLeft = std::max<std::int64_t>(std::chrono::ceil<std::chrono::seconds>(timeSpan).count(), 0);
    const std::pair<std::int64_t, const EngineLocalizedString&> units[] = {{86400, _days}, {3600, _hours}, {60, _minutes}, {1, _seconds}};
    std::string text;
    for (const auto& [seconds, unit] : units) {
        std::int64_t count = secondsLeft / seconds;
        secondsLeft %= seconds;
        bool isSecondUnit = !text.empty();
        // Only the unit directly below may follow: one day and five minutes is shown as one day.
        if (count == 0 && isSecondUnit) break;
        // Seconds are not skipped, so that a duration of 0 still gives a text.
        if (count == 0 && seconds > 1) continue;
        text += (isSecondUnit ? " " : "") + EngineLocalizedString(unit).WithLocalizedParameter("VALUE", std::to_string(count));
        if (isSecondUnit || (_isShort && count >= 10)) break;
    }
    return text;
}

void TranslatedTimeFormatter::Describe(Engine::TypeBuilder<TranslatedTimeFormatter>& type) {
    type.Field<&TranslatedTimeFormatter::_seconds>().Placeholders({"VALUE"});
    type.Field<&TranslatedTimeFormatter::_minutes>().Placeholders({"VALUE"});
    type.Field<&TranslatedTimeFormatter::_hours>().Placeholders({"VALUE"});
    type.Field<&TranslatedTimeFormatter::_days>().Placeholders({"VALUE"});
    type.Field<&TranslatedTimeFormatter::_isShort>();
}

}  // namespace Orvo::Localization
