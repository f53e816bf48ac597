#pragma once

#include "framework/core/loader/ILoadable.h"

namespace Orvo::View {

// Preloads windows as a separate step of loading the game, if the window manager doesn't do it itself.
class WindowPreloader : public Loader::ILoadable, public Loader::IDependencyOwner {
public:
    Loader::ServiceTypes GetDependencies() const override;
    Engine::Task<> Load(Loader::ProgressCallback progressCallback) override;
};

}  // namespace Orvo::View
