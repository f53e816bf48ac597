#pragma once

#include "engine/objects/DataSheet.h"

namespace Orvo::Core {

// Base of the framework's data sheets. Runtime state is created in PlayModeStarted and cleared in PlayModeEnded. A soft reboot, which restarts the
// game without ending the program, calls both.
class EnhancedDataSheet : public Engine::DataSheet {
protected:
    void OnEnable() override { PlayModeStarted(); }
    void OnDisable() override { PlayModeEnded(); }

    virtual void PlayModeStarted() {}
    virtual void PlayModeEnded() {}

private:
    friend Engine::Task<> RestartDataSheets();
};

}  // namespace Orvo::Core
