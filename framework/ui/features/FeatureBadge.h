#pragma once

#include "engine/objects/Component.h"

namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}

namespace Entities::Features {

class FeatureDefinition;
class FeatureUnlockOverlay;

// Keeps a badge on from the moment when a feature was presented until the player has looked into it.
class FeatureBadge : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FeatureBadge>& type);

protected:
    void OnCreate() override;

private:
    void Follow(FeatureUnlockOverlay& overlay);
    void OnPresented(FeatureDefinition*) { Refresh(); }
    void Refresh();

    Engine::Ref<FeatureDefinition> _feature;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _badge;
};

}  // namespace Entities::Features
