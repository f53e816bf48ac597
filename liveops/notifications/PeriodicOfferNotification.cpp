#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "liveops/offers/OfferManager.h"
#include "liveops/offers/PeriodicOfferSelector.h"
#include "services/notifications/LocalNotificationPreset.h"

namespace Entities::Notifications {

using Orvo::Notifications::ScheduleSetup;
using Orvo::Timer::ITimerManager;

// Reminds the player of an offer that returns regularly, such as a daily gift.
class PeriodicOfferNotificationPreset : public Orvo::Notifications::LocalNotificationPreset {
public:
    static void Describe(Engine::TypeBuilder<PeriodicOfferNotificationPreset>& type) {
        type.Base<LocalNotificationPreset>();
        type.Field<&PeriodicOfferNotificationPreset::_offer>().Needed();
        type.Field<&PeriodicOfferNotificationPreset::_delay>();
    }

    std::optional<ScheduleSetup> OnRescheduleRequest(CustomData& customData) const override {
        LocalNotificationPreset::OnRescheduleRequest(customData);
        auto* timers = Orvo::Core::AGame::Service<ITimerManager>();
        if (!timers || !_offer->IsRequirementMet()) return {};
        auto timeLeft = timers->GetRemainingTimeSpan(_offer->ExpirationTimerID());
        return timeLeft ? std::optional(ScheduleSetup(*timeLeft + _delay)) : std::nullopt;
    }

    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override {
        dependencies.insert(typeid(ITimerManager));
        dependencies.insert(typeid(Orvo::UniversalOffers::OfferManager));
    }

private:
    Engine::Ref<Orvo::UniversalOffers::PeriodicOfferSelectorDefinitionProvider> _offer;
    // Time from the end of a period to the reminder. Most periods end at midnight, when players sleep.
    Orvo::DataStructures::UTimeSpan _delay;
};

}  // namespace Entities::Notifications
