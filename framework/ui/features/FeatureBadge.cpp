/*
 * Switches a notification badge on while the FeaturesManager regards its feature as new. The badge
 * keeps no state of its own: it asks again after each visit to the feature and after each
 * presentation in the overlay, whichever feature that was for.
 */
#include "framework/ui/features/FeatureBadge.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/stats/features/FeaturesManager.h"
#include "framework/ui/features/FeatureUnlockOverlay.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"

namespace Entities::Features {

using Orvo::Core::AGame;

void FeatureBadge::OnCreate() {
    // Refresh uses both references unchecked, so nothing may be subscribed unless both are set.
    if (!_feature || !_badge) return;
    _feature->SignalVisited.AddListener({this, &FeatureBadge::Refresh});
    AGame::WhenService<FeatureUnlockOverlay>().Then({this, &FeatureBadge::Follow});
}

void FeatureBadge::Follow(FeatureUnlockOverlay& overlay) {
    overlay.FeatureUnlockOverlayFinished.AddListener({this, &FeatureBadge::OnPresented});
    // Sets the badge for the first time, as OnCreate itself doesn't.
    Refresh();
}

void FeatureBadge::Refresh() {
    auto* features = AGame::Service<FeaturesManager>();
    _badge->SetOwnNotificationEnabled(features && features->IsNew(*_feature));
}

void FeatureBadge::Describe(Engine::TypeBuilder<FeatureBadge>& type) {
    type.Fields<&FeatureBadge::_feature, &FeatureBadge::_badge>();
}
static const Engine::Described<FeatureBadge> described;

}  // namespace Entities::Features
