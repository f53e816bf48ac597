#pragma once

#include "engine/objects/DataSheet.h"

namespace Orvo::Core {

// Base of the framework's data assets. What one keeps while the game runs it builds in PlayModeStarted and drops in
// PlayModeEnded; a soft reboot calls both.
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
