#pragma once

#include <string_view>

#include "framework/core/time/TimeSpan.h"

namespace Orvo {

// Parses the parts of a date or duration from left to right. Ignores surrounding white space.
class TimeScanner {
public:
    explicit TimeScanner(std::string_view text);

    bool IsAtEnd() const { return _rest.empty(); }
    bool HasFailed() const { return _hasFailed; }  // true if an expected part was missing or too large
    bool Skip(char expected);
    int Number(int highest);
    TimeSpan TimeOfDay();  // parses "10:00" or "10:00:00", optionally with a fraction of a second; digits below one tick are ignored

private:
    TimeSpan Fraction();
    bool IsAtDigit() const { return !_rest.empty() && _rest.front() >= '0' && _rest.front() <= '9'; }
    int TakeDigit();

    std::string_view _rest;
    bool _hasFailed = false;
};

}  // namespace Orvo
