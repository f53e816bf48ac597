#pragma once

#include <exception>
#include <string>
#include <vector>

namespace Orvo::Core {

// Functions for exceptions that contain their cause (std::throw_with_nested).
namespace ExceptionExtensions {

std::vector<std::exception_ptr> InnerExceptionsAndSelf(std::exception_ptr error);
// Returns one line per exception, outermost first.
std::string MessagesWithInner(const std::exception_ptr& error);

}  // namespace ExceptionExtensions

}  // namespace Orvo::Core
