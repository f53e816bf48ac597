/*
 * Declares the widget that shows the level values handed to it, and the reward states used for the
 * rows of the reward list.
 */
#pragma once

#include "framework/core/Fwd.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "game/level/fight/towers/ILevelableProfileManager.h"

namespace Entities::Profile {

using Level::ILevelableProfileManager;

// Shows a level and the progress to the next one.
class ProfileLevelView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelView>& type);
    // The values are passed on to the widgets and not stored, so the caller must call again after
    // each change.
    void SetData(int level, int currentExp, int nextLevelExp);

private:
    Engine::Ref<Engine::Slider> _levelProgressBar;
    Orvo::View::TextRef _levelText;
    Orvo::View::TextRef _currentExpText;
    Orvo::View::TextRef _nextLevelExpText;
};

enum class ProfileLvlUpRewardState { Locked = 0, AvailableToClaim = 1, Claimed = 2 };

}  // namespace Entities::Profile
