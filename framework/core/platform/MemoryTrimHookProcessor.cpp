/*
 * Turns the level string from the device into a number and passes it to all listeners.
 * OnTrimMemory parses the text, and ProcessTrimMemoryLevel logs the level and dispatches it. Text
 * that isn't a whole number ends in a warning and reaches no listener.
 */
#include "framework/core/platform/MemoryTrimHookProcessor.h"

#include <fmt/format.h>

#include <charconv>

#include "engine/Log.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Utils {

void MemoryTrimHookProcessor::ProcessTrimMemoryLevel(int level) {
    Engine::Log::Info(fmt::format("[{}] onTrimMemory level: {}", "MemoryTrimHookProcessor", level));
    OnTrimMemoryReceived().Dispatch(level);
}

Engine::Signal<int>& MemoryTrimHookProcessor::OnTrimMemoryReceived() {
    static SafeSignal<int> signal;  // a SafeSignal, so that an error in one listener doesn't keep the others from releasing memory
    return signal;
}

void MemoryTrimCallbackReceiver::OnTrimMemory(std::string_view levelRaw) {
    constexpr std::string_view Blanks = " \t\r\n";
    std::string_view text = levelRaw;
    // If the text has only blanks, the search returns npos, which min limits to the text's length.
    // The text is then empty, and npos + 1 in the next line wraps to 0.
    text.remove_prefix(std::min(text.find_first_not_of(Blanks), text.size()));
    text = text.substr(0, text.find_last_not_of(Blanks) + 1);
    // from_chars accepts a minus sign but no plus sign. " +60\n" thus becomes "60".
    if (text.starts_with('+')) text.remove_prefix(1);

    int level = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), level);
    // Comparing the end rejects text such as "60x", of which from_chars would read just the 60.
    // Empty text and numbers too large for an int set error.
    if (error != std::errc() || end != text.data() + text.size()) {
        Debug::LogWarning(fmt::format("[MemoryTrimCallbackReceiver] Unable to parse trim level '{}'.", levelRaw));
        return;
    }
    MemoryTrimHookProcessor::ProcessTrimMemoryLevel(level);
}

}  // namespace Orvo::Utils
