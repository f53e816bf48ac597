/*
 * Restarts the enhanced data sheets on a reboot: all of them end play mode first, and a frame
 * later the remaining ones start it again.
 */
#include "framework/core/definitions/EnhancedDataSheet.h"

#include "engine/Log.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/Reboot.h"

namespace Orvo::Core {

Engine::Task<> RestartDataSheets() {
    // The references are collected up front and checked before each call, because a sheet may be
    // destroyed in between.
    std::vector<Engine::Ref<EnhancedDataSheet>> sheets;
    for (Engine::DataSheet* sheet : Engine::DataSheet::All()) {
        if (auto* enhanced = Engine::As<EnhancedDataSheet>(sheet)) sheets.emplace_back(enhanced);
    }
    for (const auto& sheet : sheets) {
        if (sheet) Engine::Guarded(sheet->Name(), [&] { sheet->PlayModeEnded(); });
    }
    co_await Engine::NextFrame();
    for (const auto& sheet : sheets) {
        if (sheet) Engine::Guarded(sheet->Name(), [&] { sheet->PlayModeStarted(); });
    }
}

static const ExecuteOnReboot restart(1000, RestartDataSheets);

}  // namespace Orvo::Core
