#pragma once

#include <string_view>

#include "framework/core/time/TimeSpan.h"

namespace Orvo {

// Takes the text of a date or duration apart, from front to back. White space around it doesn't count.
class TimeScanner {
public:
    explicit TimeScanner(std::string_view text);

    bool IsAtEnd() const { return _rest.empty(); }
    bool HasFailed() const { return _hasFailed; }  // something was missing or too high
    bool Skip(char expected);
    int Number(int highest);
    TimeSpan TimeOfDay();  // 10:00, 10:00:00 or with a fraction, of which digits beyond a tick are dropped

private:
    TimeSpan Fraction();
    bool IsAtDigit() const { return !_rest.empty() && _rest.front() >= '0' && _rest.front() <= '9'; }
    int TakeDigit();

    std::string_view _rest;
    bool _hasFailed = false;
};

}  // namespace Orvo
