#pragma once

#include <exception>
#include <string>
#include <vector>

namespace Orvo::Core {

// An error may hold the one that led to it (std::throw_with_nested), and that one a further one.
class ExceptionExtensions {
public:
    static std::vector<std::exception_ptr> InnerExceptionsAndSelf(std::exception_ptr error);
    // A line for each, the error's own first.
    static std::string MessagesWithInner(const std::exception_ptr& error);
};

}  // namespace Orvo::Core
