#pragma once

#include "framework/core/loader/ILoadFinalizer.h"
#include "framework/ui/screen/ScreenManager.h"

namespace Orvo::Loader {

// Opens a screen after the boot.
class ScreenLoadFinalizer : public ILoadFinalizer {
public:
    static void Describe(Engine::TypeBuilder<ScreenLoadFinalizer>& type);
    ScreenLoadFinalizer() = default;
    explicit ScreenLoadFinalizer(View::ScreenDefinition* screen) : _screen(screen) {}
    Engine::Task<bool> TryFinalizeLoad() override;

private:
    Engine::Ref<View::ScreenDefinition> _screen;
};

}  // namespace Orvo::Loader
