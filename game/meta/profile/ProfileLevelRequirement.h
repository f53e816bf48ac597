#pragma once

#include "framework/stats/features/ConditionDescriptions.h"

namespace Entities::Profile {

// Compares the player's level with the value in the data.
class ProfileLevelRequirement : public Unlockables::AProfileLevelRequirement {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelRequirement>& type);
    int Level() const { return ActivationValue(); }
    void RegisterListeners() override;

protected:
    std::optional<int> TryGetValue() const override;
};

}  // namespace Entities::Profile
