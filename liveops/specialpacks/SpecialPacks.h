#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/time/UDateTime.h"
#include "framework/economy/Fwd.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/window/WindowPopupTasks.h"
#include "services/purchasing/PurchaseListener.h"

// Packs for real money that cost less than their contents. One pack at a time is available for some hours, followed by a pause.
namespace Orvo::SpecialOffers {

struct SpecialOfferPack {
    static void Describe(Engine::TypeBuilder<SpecialOfferPack>& type);
    Rewards::Reward CreateReward() const;
    // Returns true if the pack has a reward that this version of the game knows.
    bool IsComplete() const;

    std::string OfferID;  // also the ID of the store's product
    Localization::EngineLocalizedString Name;
    double HourDuration = 1;
    int PercentDiscount = 75;  // compared with the usual price of the contents
    std::shared_ptr<Rewards::ARewardPreset> Reward;
    std::shared_ptr<Unlockables::IRequirement> Requirement;  // the pack only appears while this is met
};

struct SpecialPacksSettings {
    std::vector<SpecialOfferPack> Offers;  // the packs, sorted from the smallest to the biggest
    double MinDelayHours = 0.08;
    double MinShowDelayHours = 6;
    std::shared_ptr<Unlockables::IRequirement> Requirement;  // no pack appears unless this is met
};

// The settings as a data sheet, which remote data can change.
class SpecialPacksConfig : public Core::EnhancedDataSheet, public SpecialPacksSettings {
public:
    static void Describe(Engine::TypeBuilder<SpecialPacksConfig>& type);
};

// The available pack. Its reward was drawn when it appeared.
struct SpecialOfferRewardPack {
    static void Describe(Engine::TypeBuilder<SpecialOfferRewardPack>& type);
    std::string OfferID;
    Localization::EngineLocalizedString Name;
    double HourDuration = 1;
    int PercentDiscount = 75;
    Rewards::Reward RewardInstance;
};

// The history of all packs, by their IDs. Times are local.
class SpecialPacksSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<SpecialPacksSO>& type);
    void SetShown(const std::string& offerID);

    std::shared_ptr<SpecialOfferRewardPack> Active;
    std::map<std::string, DataStructures::UDateTime> BoughtTimes, ShownTimes;
    std::map<std::string, int> BoughtCounts, ExpiredCounts;
    std::optional<DataStructures::UDateTime> LastShownTime;  // of any pack; the pause until the next one begins then
};
class SpecialPacksVariable : public Saving::AReplaceableVariable<SpecialPacksSO> {};

// Uses the settings of its data sheet, or its own if it has none.
class SpecialPacksManager : public Loader::ALoadableServiceManager<SpecialPacksManager, Timer::ITimerManager>, public SpecialPacksSettings {
public:
    static void Describe(Engine::TypeBuilder<SpecialPacksManager>& type);

    // Returns the available pack, or null between two packs.
    std::shared_ptr<const SpecialOfferRewardPack> ActiveOffer() const;
    // Starts the next pack if enough time has passed since the last one. It counts as shown from now on.
    bool TryStartOffer();
    // Opens the pack's window. Returns null if there is no pack.
    View::WindowDetail* ShowActiveOffer();
    // Opens the window automatically: starts the next pack if possible, or shows one that the player hasn't seen for a while.
    View::WindowDetail* TryStartOrShowOffer();
    void RegisterShown();
    static constexpr const char* TimerID = "SpecialPack";
    static constexpr const char* CooldownTimerID = "SpecialPackCooldown";
    bool IsResting() const { return !Data().Active && TimeToNextPack() > TimeSpan::zero(); }
    // Returns how often the player has bought the pack. Excludes a purchase of the last 90 seconds, because its reward is still being shown.
    int GetNumTimesBought(const std::string& offerID) const;
    // Resets all packs as if the player had never seen one. Keeps only the counts of expired packs.
    void ResetAll();
    Utils::SafeSignal<> Changed;

    // Returns the weight of each pack for the next draw. After a purchase, the next bigger pack is preferred; otherwise one that the player has
    // bought before.
    std::vector<float> GetOfferWeights() const;

    // The following functions are for purchases. The pack's time is paused while the player pays.
    void OnPurchaseBegun(const std::string& productID);
    bool Grant(const std::string& productID, int quantity);

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override;
    void OnDestroy() override;

private:
    SpecialPacksSO& Data() const { return *_data->GetValue(); }
    const SpecialPacksSettings& Settings() const { return _config ? *_config : static_cast<const SpecialPacksSettings&>(*this); }
    const SpecialOfferPack* Find(const std::string& offerID) const;
    bool IsForSale(const SpecialOfferPack& offer) const;
    void End();
    TimeSpan TimeToNextPack() const;  // the time until the next pack may start
    void OnSaveReplaced();
    void ListenToStore(Purchasing::IPurchasingManager& store);
    void OnStoreChanged();
    void OnOfferTimer(Timer::TimerState state);
    void OnCooldown(Timer::TimerState state) { Changed.Dispatch(); }

    Engine::Ref<SpecialPacksConfig> _config;
    Engine::Ref<View::WindowDefinition> _window;
    Engine::Ref<SpecialPacksVariable> _data;
    Timer::TimerHandler _timer{TimerID}, _cooldown{CooldownTimerID};
};

// Opens the pack's window automatically.
class TryOpenSpecialPackTask : public TaskQueue::AWindowPopupTaskWithCooldown {
public:
    Engine::Task<> Execute(std::stop_token cancellation) override;

protected:
    View::WindowDetail* OpenWindow(View::WindowDefinition*, const Core::Param&) override;
};

// Grants the contents of a pack, even if the pack has ended during the purchase.
class SpecialPackResolver : public Purchasing::APurchaseRewardResolver {
public:
    void OnPurchaseInitiated(const std::string& productID) override;
    bool CanClaim(const Purchasing::StoreProduct& product, int quantity) override;
    bool OnPurchaseCompleteUnvalidated(const Purchasing::StoreProduct& product, int quantity) override;
};

}  // namespace Orvo::SpecialOffers
