#pragma once

#include "engine/objects/Component.h"

namespace Orvo::Utils {

// Sees to it that there are global StageObjectPools, then leaves.
class RegisterGlobalStageObjectPools : public Engine::Component {
protected:
    void OnStart() override;
};

}  // namespace Orvo::Utils
