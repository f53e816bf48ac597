/*
 * Walks from an exception to its nested causes and joins their messages. An exception_ptr can't be
 * inspected directly, so the helpers rethrow it and catch it by type.
 */
#include "framework/core/text/ExceptionExtensions.h"

#include <fmt/ranges.h>

namespace Orvo::Core {

namespace {

std::exception_ptr InnerOf(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::nested_exception& nesting) {
        // This is null if nothing was being handled when the exception was nested, which ends the
        // chain too.
        return nesting.nested_ptr();
    } catch (...) {
        return nullptr;
    }
}

std::string MessageOf(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& e) {
        return e.what();
    } catch (...) {
        // Types outside std::exception give an empty line, so lines and exceptions still match.
        return "";
    }
}

}  // namespace

std::vector<std::exception_ptr> ExceptionExtensions::InnerExceptionsAndSelf(std::exception_ptr error) {
    std::vector<std::exception_ptr> chain;
    // A null error gives an empty chain and is never rethrown, which would be undefined.
    for (; error; error = InnerOf(error)) chain.push_back(error);
    return chain;
}

std::string ExceptionExtensions::MessagesWithInner(const std::exception_ptr& error) {
    std::vector<std::string> messages;
    for (const std::exception_ptr& each : InnerExceptionsAndSelf(error)) messages.push_back(MessageOf(each));
    return fmt::format("{}", fmt::join(messages, "\n"));
}

}  // namespace Orvo::Core
