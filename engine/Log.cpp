/*
 * Prints messages to the standard error output, hands them to listeners and turns exceptions into
 * text. One State, guarded by one mutex, holds the listeners, the next key and the print
 * threshold. Write prints first and then calls the listeners with the lock still held. Failures
 * caught by Guarded reach the same Write through ReportGuarded.
 */
#include "engine/Log.h"

#include <fmt/format.h>

#include <cstdio>
#include <map>
#include <mutex>
#include <tuple>

#include "engine/objects/Names.h"
#include "engine/tasks/Task.h"

namespace Engine {

namespace {

struct State {
    // Recursive, because a listener may log or add and remove listeners on the same thread while
    // Write holds the lock.
    std::recursive_mutex mutex;
    std::map<int, Log::Listener> listeners;
    int nextKey = 1;
    LogLevel printFrom = LogLevel::Info;
};

State& Current() {
    // Never destroyed, so destructors of other static objects can still log while the program
    // exits.
    static auto& state = *new State;
    return state;
}

// Indexed by the value of LogLevel, so the order must match the enum.
constexpr const char* Prefixes[] = {"", "warning: ", "error: ", "exception: "};

}  // namespace

void Log::Write(LogLevel level, std::string_view text, const Tracked* context, std::string_view trace) {
    State& state = Current();
    std::scoped_lock lock(state.mutex);
    if (level >= state.printFrom) {
        // If the output can't be written, the line is lost, and no error is reported.
        std::string line = fmt::format("{}{}\n", Prefixes[static_cast<int>(level)], text);
        std::ignore = std::fwrite(line.data(), 1, line.size(), stderr);
    }
    if (state.listeners.empty()) return;
    LogEntry entry{level, std::string(text), context, std::string(trace)};
    // Walks a copy, since a listener may remove itself. One that is removed during the walk still
    // receives this entry.
    for (auto& [key, listener] : std::map(state.listeners)) listener(entry);
}

int Log::AddListener(Listener listener) {
    std::scoped_lock lock(Current().mutex);
    Current().listeners.emplace(Current().nextKey, std::move(listener));
    // Keys count up and aren't reused, so removing a key twice can't hit a later listener.
    return Current().nextKey++;
}

void Log::RemoveListener(int key) {
    std::scoped_lock lock(Current().mutex);
    Current().listeners.erase(key);
}

void Log::PrintFrom(LogLevel level) {
    std::scoped_lock lock(Current().mutex);
    Current().printFrom = level;
}

std::string Log::Describe(const std::exception_ptr& error) {
    if (!error) return "No exception";
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& e) {
        return Describe(e);
    } catch (const Cancelled&) {
        return "Cancelled";
    } catch (...) {
        return "Unknown exception";
    }
}

std::string Log::Describe(const std::exception& error) { return fmt::format("{}: {}", ReadableName(typeid(error)), error.what()); }

void ReportGuarded(std::string_view action, const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const Cancelled&) {
    } catch (...) {
        Log::Write(LogLevel::Exception, fmt::format("{} failed: {}", action, Log::Describe(error)));
    }
}

}  // namespace Engine
