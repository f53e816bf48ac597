#include "engine/types/Type.h"
#include "framework/core/loader/ILoadable.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

// Preloads windows as a separate step of loading the game, if the window manager doesn't do it itself.
class WindowPreloader : public Loader::ILoadable, public Loader::IDependencyOwner {
public:
    Loader::ServiceTypes GetDependencies() const override { return {typeid(WindowManager)}; }
    Engine::Task<> Load(Loader::ProgressCallback progressCallback) override {
        auto& windows = co_await Core::AGame::WaitForService<WindowManager>();
        co_await windows.PreloadWindows(std::move(progressCallback));
    }
};

static const Engine::Described<WindowPreloader> described;

}  // namespace Orvo::View
