#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/deals/Deal.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "framework/scheduling/timers/Period.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "liveops/offers/OfferInstance.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/OfferRollTable.h"

namespace Entities::DailyShop {

using Orvo::Currencies::CurrencyAmount;
using Orvo::UniversalOffers::OfferInstance;
using Deals = std::vector<std::shared_ptr<OfferInstance>>;

// Saves the deals of a day and what the player has done with them.
class DailyShopData : public Orvo::Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<DailyShopData>& type);

    Deals CurrentOffers;
    Orvo::DataStructures::UDateTime RolledAt;    // UTC
    Orvo::DataStructures::UDateTime CountedDay;  // the day of the last draw, see Period::CountCycle
    bool HasSeenNewOffers = false;
    int RefreshCount = 0;
};

class DailyShopVariable : public Orvo::Saving::NotifiesWhenReplaced<Orvo::Saving::APersistentVariableDirty<DailyShopData>> {};

// The rules of the daily deals. Remote data can change them.
class DailyShopConfig : public Orvo::Core::EnhancedDataSheet {
public:
    struct Track {
        static void Describe(Engine::TypeBuilder<Track>& type);
        const Orvo::UniversalOffers::OfferRollTableDefinition* Table() const;

        Engine::Ref<Orvo::UniversalOffers::OfferRollTableDefinition> OfferRollTable;
        std::shared_ptr<Orvo::Conditions::ICondition> SwapCondition;  // if true, ConditionalTrack is used instead of OfferRollTable
        Engine::Ref<Orvo::UniversalOffers::OfferRollTableDefinition> ConditionalTrack;
    };
    static void Describe(Engine::TypeBuilder<DailyShopConfig>& type);

    std::shared_ptr<Orvo::Unlockables::IRequirement> UnlockRequirement;
    Orvo::DataStructures::UTimeSpan RefreshTime = std::chrono::days(1);
    std::vector<Track> Tracks;
    int RefreshForAdvertCount = 1;
    std::vector<CurrencyAmount> RefreshForVirtualCurrencyPrices;
};

// Sells a few deals that change each day, one from each track. They are drawn when the day begins and saved with their rewards. The player can
// refresh them earlier: first for a video ad, then for a rising price.
class DailyShopManager
    : public Orvo::Loader::ALoadableServiceManager<DailyShopManager, Orvo::Timer::ITimerManager, Orvo::UniversalOffers::OfferManager> {
public:
    static constexpr const char* EXPIRATION_TIMER_ID = "DailyShopExpiration";
    static void Describe(Engine::TypeBuilder<DailyShopManager>& type);

    const Deals& CurrentOffers() const { return Data().CurrentOffers; }
    Orvo::Utils::SafeSignal<> OffersRefreshed;
    void MarkOffersSeen();
    // Draws deals for tracks that were unlocked today, and replaces deals that the player can't use any more.
    void FillUp();

    // Returns true if the player can use the shop. Once unlocked, it stays unlocked until the game is closed. The deals of a locked shop also change,
    // but without a badge.
    bool IsUnlocked() const { return _isUnlocked; }
    Orvo::Utils::SafeSignal<> ChangedSignal;  // sent when the shop is unlocked

    int MaxRefreshAvailable() const { return _config->RefreshForAdvertCount + static_cast<int>(_config->RefreshForVirtualCurrencyPrices.size()); }
    // Returns 0 while no offer can be drawn, so that the player doesn't pay for nothing.
    int RefreshRemaining() const { return HasOffers() ? std::max(MaxRefreshAvailable() - Data().RefreshCount, 0) : 0; }
    bool IsRefreshForAdAvailable() const;
    // Returns the price of the next refresh. Returns null if the next refresh is for a video ad, or if none is left today.
    const CurrencyAmount* TryGetRefreshForVirtualCurrencyPrice() const;
    static constexpr const char* RefreshLocation = "daily_shop_refresh";
    Engine::Task<bool> RefreshForAd(Engine::Ref<Engine::Transform> button = {});
    Orvo::Currencies::Deal RefreshDeal();
    bool RefreshForVirtualCurrency() { return MakeDeal(RefreshDeal()) == Orvo::Currencies::DealResult::Done; }

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;
    void OnDestroy() override;

private:
    DailyShopData& Data() const { return *_data->GetValue(); }
    void SetDirty() const { _data->SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame); }
    Orvo::Timer::Period Day() const;
    const Orvo::DateTime& LastDay() const { return Data().CountedDay; }
    bool HasOffers() const;
    void RefreshIfOver();
    void RollOffers();
    void DrawMissing(const Deals& previousDeals);
    bool RefreshOnceMore();
    void PrepareSavedOffers();
    void OnSaveReplaced();
    void OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase);
    void UpdateNotification() const;
    void UnlockIfDue();

    Engine::Ref<DailyShopConfig> _config;
    bool _isUnlocked = false;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _newOffersNotificationHolder;
    Engine::Ref<DailyShopVariable> _data;
    std::shared_ptr<Orvo::Timer::MomentTimer> _timer;
};

class DailyShopUnlockedRequirement : public Orvo::Unlockables::AServiceRequirement<DailyShopManager, &DailyShopManager::ChangedSignal> {
public:
    static void Describe(Engine::TypeBuilder<DailyShopUnlockedRequirement>& type);

protected:
    bool IsMet(const DailyShopManager& shop) const override { return shop.IsUnlocked(); }
};

}  // namespace Entities::DailyShop
