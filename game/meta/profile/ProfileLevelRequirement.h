#pragma once

#include "framework/stats/features/ConditionDescriptions.h"

namespace Entities::Level {
class ILevelableProfileManager;
}

namespace Entities::Profile {

// The level that the player has reached.
class ProfileLevelRequirement : public Unlockables::AProfileLevelRequirement {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelRequirement>& type);
    int Level() const { return ActivationValue(); }
    void RegisterListeners() override;
    void UnregisterListeners() override;

protected:
    std::optional<int> TryGetValue() const override;

private:
    void Follow(Level::ILevelableProfileManager& profile);
    void OnLevelChanged(int) { DispatchStateChanged(); }
    bool _isListening = false;
};

}  // namespace Entities::Profile
