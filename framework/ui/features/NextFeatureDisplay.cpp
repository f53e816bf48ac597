#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/stats/features/LockedDisplayView.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Entities::Features {

// Shows the next feature that the player can unlock, and its condition. That is the first feature of the list whose conditions aren't met.
class NextFeatureDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<NextFeatureDisplay>& type) {
        using Self = NextFeatureDisplay;
        type.Base<AViewBehaviour>();
        type.Fields<&Self::_features, &Self::_icon, &Self::_name, &Self::_reason, &Self::_hasNextToggle>();
    }

protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        auto next = std::ranges::find_if(_features, [](const auto& feature) { return feature && feature->IsOpen() && !feature->MayBeUnlocked(); });
        if (_hasNextToggle) _hasNextToggle->SetState(next != _features.end(), true);
        if (next == _features.end()) return;
        if (_icon) _icon->SetSprite((*next)->Icon());
        if (_name) _name->SetText((*next)->NameLocalized().ToString());
        if (_reason) _reason->SetLockedWithCondition((*next)->UnlockCondition());
    }

private:
    std::vector<Engine::Ref<FeatureDefinition>> _features;  // in the order in which they are unlocked
    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Engine::Text> _name;
    Engine::Ref<Unlockables::LockedDisplayView> _reason;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasNextToggle;
};

}  // namespace Entities::Features
