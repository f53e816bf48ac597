/*
 * On a reboot, runs Clear on each data sheet that is a variable, which drops its listeners and
 * resets its value in memory.
 */
#include "framework/saving/variables/AVariable.h"

#include "engine/Log.h"
#include "framework/core/game/Reboot.h"

namespace Orvo::DataStructures {

static void OnReboot() {
    for (Engine::DataSheet* sheet : Engine::DataSheet::All()) {
        if (auto* variable = Engine::As<AVariable<>>(sheet)) Engine::Guarded(variable->Name(), [&] { variable->Clear(); });
    }
}
static const Core::ExecuteOnReboot clearVariables(Core::RebootPhase::SaveDataClear, OnReboot);

}  // namespace Orvo::DataStructures
