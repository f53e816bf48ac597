#pragma once

#include <exception>
#include <string>
#include <vector>

namespace Orvo::Core {

// Functions for exceptions that contain their cause (std::throw_with_nested).
class ExceptionExtensions {
public:
    static std::vector<std::exception_ptr> InnerExceptionsAndSelf(std::exception_ptr error);
    // Returns one line per exception, outermost first.
    static std::string MessagesWithInner(const std::exception_ptr& error);
};

}  // namespace Orvo::Core
