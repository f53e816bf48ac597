#pragma once

#include "engine/objects/Component.h"

namespace Orvo::Utils {

// Registers the global StageObjectPools if there are none yet, and then destroys itself.
class RegisterGlobalStageObjectPools : public Engine::Component {
protected:
    void OnStart() override;
};

}  // namespace Orvo::Utils
