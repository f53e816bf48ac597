#include "framework/ui/window/AskPlayer.h"

#include "framework/core/text/Debug.h"
#include "framework/ui/window/WindowDetail.h"

namespace Orvo::View {

Engine::Task<std::optional<bool>> AskPlayer(WindowDefinition* window, Core::Param context) {
    WindowDetail* question = window ? window->OpenWindow(context) : nullptr;
    if (!question) co_return std::nullopt;
    try {
        WindowReturnData closed = co_await question->WaitForClosed();
        const bool* answer = closed.TryCastResult<bool>();
        co_return answer ? std::optional(*answer) : std::nullopt;
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("The player can't be asked: {}", error.what()));
    }
    co_return std::nullopt;
}

}  // namespace Orvo::View
