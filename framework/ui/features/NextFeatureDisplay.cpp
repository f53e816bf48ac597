#include "framework/ui/features/NextFeatureDisplay.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/stats/features/LockedDisplayView.h"

namespace Entities::Features {

void NextFeatureDisplay::OnShow() {
    AViewBehaviour::OnShow();
    auto next = std::ranges::find_if(_features, [](const auto& feature) { return feature && !feature->MayBeUnlocked(); });
    if (_hasNextToggle) _hasNextToggle->SetState(next != _features.end(), true);
    if (next == _features.end()) return;
    if (_icon) _icon->SetSprite((*next)->Icon());
    if (_name) _name->SetText((*next)->NameLocalized().ToString());
    if (_reason) _reason->SetLockedWithCondition((*next)->UnlockCondition());
}

void NextFeatureDisplay::Describe(Engine::TypeBuilder<NextFeatureDisplay>& type) {
    using Self = NextFeatureDisplay;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_features, &Self::_icon, &Self::_name, &Self::_reason, &Self::_hasNextToggle>();
}

}  // namespace Entities::Features
