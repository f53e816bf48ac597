/*
 * Reads numbers, separators and times from the front of a text and shortens _rest with each step.
 * A wrong part doesn't stop the scan but sets _hasFailed, which is never reset, so callers can
 * check HasFailed and IsAtEnd once, after the last part.
 */
#include "framework/core/time/TimeScanner.h"

namespace Orvo {

TimeScanner::TimeScanner(std::string_view text) {
    constexpr std::string_view whitespace = " \t\r\n";
    // For blank text the search gives npos; the limit keeps start valid for substr, which then
    // returns an empty view.
    std::size_t start = std::min(text.find_first_not_of(whitespace), text.size());
    _rest = text.substr(start, text.find_last_not_of(whitespace) + 1 - start);
}

bool TimeScanner::Skip(char expected) {
    if (!_rest.starts_with(expected)) return false;
    _rest.remove_prefix(1);
    return true;
}

// Callers must check IsAtDigit first, because front() needs a character.
int TimeScanner::TakeDigit() {
    int digit = _rest.front() - '0';
    _rest.remove_prefix(1);
    return digit;
}

// Stops as soon as the number exceeds highest, so it can't overflow. With 23 as highest, "245"
// stops at 24, fails and returns 23.
int TimeScanner::Number(int highest) {
    std::int64_t number = 0;
    if (!IsAtDigit()) _hasFailed = true;
    while (IsAtDigit() && number <= highest) number = 10 * number + TakeDigit();
    if (number > highest) _hasFailed = true;
    return static_cast<int>(std::min<std::int64_t>(number, highest));
}

TimeSpan TimeScanner::TimeOfDay() {
    TimeSpan time = std::chrono::hours(Number(23));
    if (!Skip(':')) _hasFailed = true;
    time += std::chrono::minutes(Number(59));
    if (!Skip(':')) return time;
    time += std::chrono::seconds(Number(59));
    return Skip('.') ? time + Fraction() : time;
}

TimeSpan TimeScanner::Fraction() {
    TimeSpan fraction{};
    if (!IsAtDigit()) _hasFailed = true;
    // The first digit is worth 1,000,000 ticks, so ".25" gives 2,500,000. After seven digits worth
    // is 0, and further digits are consumed without effect.
    for (std::int64_t worth = TimeSpan::period::den / 10; IsAtDigit(); worth /= 10) fraction += TimeSpan(worth * TakeDigit());
    return fraction;
}

}  // namespace Orvo
