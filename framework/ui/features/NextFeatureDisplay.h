#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Engine {
class Image;
class Text;
}  // namespace Engine
namespace Orvo::StateControls {
class AToggleableBehaviour;
}

namespace Entities::Unlockables {
class LockedDisplayView;
}

namespace Entities::Features {

class FeatureDefinition;

// Shows what the player has to look forward to: the first of some features that is still closed, and what it waits for.
class NextFeatureDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<NextFeatureDisplay>& type);

protected:
    void OnShow() override;

private:
    std::vector<Engine::Ref<FeatureDefinition>> _features;  // in the order in which they open
    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Engine::Text> _name;
    Engine::Ref<Unlockables::LockedDisplayView> _reason;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasNextToggle;
};

}  // namespace Entities::Features
