/*
 * Defines how durations are stored: a UTimeSpan as the text of ToText, and a range as its two
 * ends.
 */
#include "framework/core/time/UTimeSpan.h"

#include "engine/types/Type.h"

namespace Orvo::DataStructures {

void UTimeSpan::Describe(Engine::TypeBuilder<UTimeSpan>& type) {
    type.OnlyField(&UTimeSpan::_timeSpan);
    // Text that ParseTimeSpan rejects becomes zero instead of an error.
    type.Saved("TimeSpan", &ToText, [](UTimeSpan& span, const std::string& text) { span = ParseTimeSpan(text).value_or(TimeSpan()); })
        .FormerName("_timeSpan");
}

void UTimeSpanRange::Describe(Engine::TypeBuilder<UTimeSpanRange>& type) {
    type.SaveName("UTimeSpanRange");
    type.BothCapitalized<&UTimeSpanRange::Start, &UTimeSpanRange::End>();
}

}  // namespace Orvo::DataStructures
