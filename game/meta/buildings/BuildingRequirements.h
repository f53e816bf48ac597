#pragma once

#include "framework/stats/unlockables/ARequirement.h"

// Requirements about the base, used in data to unlock or to show something. None of them is met until the base is initialized.
namespace Entities::Buildings {

class MapUnlockedRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<MapUnlockedRequirement>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override;
};

}  // namespace Entities::Buildings
