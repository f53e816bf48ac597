#pragma once

#include "framework/core/presentation/StatePreset.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Entities::Features {

class FeatureDefinition;

// Shows whether a feature is unlocked. Plays an animation if it is unlocked while the view is visible.
class FeatureDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<FeatureDisplay>& type);
    void SetState(bool state, bool immediate = false);

protected:
    void OnShow() override;

private:
    void OnLockedStateChanged();

    Engine::Ref<FeatureDefinition> _featureDefinition;
    Orvo::StateControls::StatePresetField _disabledState;
    Orvo::Tweening::TweenAnimationField _showAnim;
};

}  // namespace Entities::Features
