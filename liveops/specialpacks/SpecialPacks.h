#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/time/UDateTime.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/ui/window/WindowPopupTasks.h"
#include "services/purchasing/PurchaseListener.h"

namespace Orvo::Rewards {
class ARewardPreset;
}
namespace Orvo::View {
class WindowDefinition;
}

// Packs for real money that are cheaper than what is in them. One at a time is there for some hours, and then none for a while.
namespace Orvo::SpecialOffers {

struct SpecialOfferPack {
    static void Describe(Engine::TypeBuilder<SpecialOfferPack>& type);
    Rewards::Reward CreateReward() const;

    std::string OfferID;  // and that of the store's product
    Localization::EngineLocalizedString Name;
    double HourDuration = 1;
    int PercentDiscount = 75;  // against what the same costs otherwise
    std::shared_ptr<Rewards::ARewardPreset> Reward;
};

// The one that is there. What it gives was rolled when it came.
struct SpecialOfferRewardPack {
    static void Describe(Engine::TypeBuilder<SpecialOfferRewardPack>& type);
    std::string OfferID;
    Localization::EngineLocalizedString Name;
    double HourDuration = 1;
    int PercentDiscount = 75;
    Rewards::Reward RewardInstance;
};

// What became of all that came, by their IDs. Times are local.
class SpecialPacksSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<SpecialPacksSO>& type);

    std::shared_ptr<SpecialOfferRewardPack> Active;
    std::map<std::string, Rewards::Reward> Begun;  // what the player was shown when he went to the store
    std::map<std::string, DataStructures::UDateTime> BoughtTimes, ShownTimes;
    std::map<std::string, int> BoughtCounts, ExpiredCounts;
    std::optional<DataStructures::UDateTime> LastShownTime;
};
class SpecialPacksVariable : public Saving::AReplaceableVariable<SpecialPacksSO> {};

class SpecialPacksManager : public Loader::ALoadableServiceManager<SpecialPacksManager> {
public:
    static void Describe(Engine::TypeBuilder<SpecialPacksManager>& type);

    // None between two of them.
    std::shared_ptr<const SpecialOfferRewardPack> ActiveOffer() const { return Data().Active; }
    // The next one comes when the last was there long enough ago. The player sees it from now on.
    bool TryStartOffer();
    // Opens its window; none while there is no pack.
    View::WindowDetail* ShowActiveOffer();
    // The same for who hasn't asked for it: the next one, if it can come, or one that he hasn't seen for a while.
    View::WindowDetail* TryStartOrShowOffer();
    void RegisterShown();
    static constexpr const char* TimerID = "SpecialPack";
    static constexpr const char* CooldownTimerID = "SpecialPackCooldown";
    bool IsResting() const { return !Data().Active && Rest() > TimeSpan::zero(); }
    // Without the purchase that is just being celebrated.
    int GetNumTimesBought(const std::string& offerID) const;
    // As if the player had never met one. What he has let pass is remembered.
    void ResetAll();
    Utils::SafeSignal<> Changed;

    // How probable it is that each of them comes next. Who buys is offered the next bigger one, and who doesn't what he has bought before.
    std::vector<float> GetOfferWeights() const;

    // These are the purchases'. An offer waits while the player pays for it.
    void OnPurchaseBegun(const std::string& productID);
    bool Grant(const std::string& productID, int quantity);

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;
    void OnDestroy() override;

private:
    SpecialPacksSO& Data() const { return *_data->GetValue(); }
    const SpecialOfferPack* Find(const std::string& offerID) const;
    bool IsForSale(const SpecialOfferPack& offer) const;
    void End();
    TimeSpan Rest() const;  // until the next may come
    void OnSaveReplaced();
    void FollowStore(Purchasing::IPurchasingManager& store);
    void OnStoreChanged();
    void OnOfferTimer(Timer::TimerState state);
    void OnCooldown(Timer::TimerState state) { Changed.Dispatch(); }

    std::vector<SpecialOfferPack> _offers;  // from the smallest to the biggest
    double _minDelayHours = 0.08;
    double _minShowDelayHours = 6;
    Engine::Ref<View::WindowDefinition> _window;
    Engine::Ref<SpecialPacksVariable> _data;
    Timer::TimerHandler _timer{TimerID}, _cooldown{CooldownTimerID};
};

// Shows the pack by itself.
class TryOpenSpecialPackTask : public TaskQueue::AWindowPopupTaskWithCooldown {
public:
    Engine::Task<> Execute(std::stop_token cancellation) override;

protected:
    View::WindowDetail* OpenWindow(View::WindowDefinition*, const Core::Param&) override;
};

// Gives what is in a pack, also when it has gone meanwhile.
class SpecialPackResolver : public Purchasing::APurchaseRewardResolver {
public:
    void OnPurchaseInitiated(const std::string& productID) override;
    bool CanClaim(const Purchasing::StoreProduct& product, int quantity) override;
    bool OnPurchaseCompleteUnvalidated(const Purchasing::StoreProduct& product, int quantity) override;
};

}  // namespace Orvo::SpecialOffers
