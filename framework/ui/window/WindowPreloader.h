#pragma once

#include "framework/core/loader/ILoadable.h"

namespace Orvo::View {

// Loads windows ahead as a step of the boot of its own, for a window manager that doesn't do it when it loads.
class WindowPreloader : public Loader::ILoadable, public Loader::IDependencyOwner {
public:
    Loader::ServiceTypes GetDependencies() const override;
    Engine::Task<> Load(Loader::ProgressCallback progressCallback) override;
};

}  // namespace Orvo::View
