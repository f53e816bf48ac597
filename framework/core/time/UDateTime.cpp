/*
 * Shows dates in the player's language, tests intervals and defines how a UDateTime is saved.
 * ToString formats with ICU, while saves use ToShortText and Parse, so that saved text doesn't
 * depend on the language.
 */
#include "framework/core/time/UDateTime.h"

#include <unicode/datefmt.h>

#include "engine/types/Type.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/text/Debug.h"

namespace Orvo::DataStructures {

std::string UDateTime::ToString() const {
    std::unique_ptr<icu::DateFormat> format(icu::DateFormat::createDateTimeInstance(icu::DateFormat::kShort, icu::DateFormat::kMedium,
                                                                                    icu::Locale(Localization::Locale::Selected().c_str())));
    if (!format) return _dateTime.ToText();
    // ICU would otherwise shift the time to the default time zone. With GMT the stored clock time
    // is shown as it is, whatever its kind.
    format->setTimeZone(*icu::TimeZone::getGMT());
    // ICU expects milliseconds since 1970, which is the default value of UDateTime.
    std::chrono::duration<double, std::milli> sinceEpoch = _dateTime - UDateTime()._dateTime;
    icu::UnicodeString shown;
    std::string text;
    format->format(sinceEpoch.count(), shown).toUTF8String(text);
    return text;
}

bool DateTimeExtensions::IsInInterval(const DateTime& dateTime, const DateTime& start, const DateTime& end) {
    // The result is then false for every date, as none can be both after start and before an
    // earlier end.
    if (start > end) Debug::LogError("Start time is after end time!");
    return start <= dateTime && dateTime <= end;
}

void UDateTime::Describe(Engine::TypeBuilder<UDateTime>& type) {
    // Clear replaces the 1970 default with year 1, the same value that unreadable text gets below.
    type.SaveName("UDateTime").BeforeRead(&UDateTime::Clear);
    type.OnlyField(&UDateTime::_dateTime);
    type.Saved(
        "_dateTime", [](UDateTime& time) { return time._dateTime.ToShortText(); },
        [](UDateTime& time, const std::string& text) { time = DateTime::Parse(text).value_or(DateTime()); });
}

}  // namespace Orvo::DataStructures
