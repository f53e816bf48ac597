#include "framework/ui/window/WindowPreloader.h"

#include "engine/types/Type.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

static const Engine::Described<WindowPreloader> described;

Loader::ServiceTypes WindowPreloader::GetDependencies() const { return {typeid(WindowManager)}; }

Engine::Task<> WindowPreloader::Load(Loader::ProgressCallback progressCallback) {
    auto& windows = co_await Core::AGame::WaitForService<WindowManager>();
    co_await windows.PreloadWindows(std::move(progressCallback));
}

}  // namespace Orvo::View
