#pragma once

#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/window/WindowPopupTasks.h"
#include "liveops/Fwd.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/ResoldOffer.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/modules/IModuleWithWindow.h"

// Offers of a season.
namespace Entities::Seasonality {

using Orvo::NotificationIcons::GlobalNotificationHolder;
using Orvo::Seasonality::SeasonModuleID;
using Orvo::Seasonality::SeasonState;
using Orvo::UniversalOffers::ABaseOfferDefinitionProvider;

// Counts the purchases of its offers, no matter where they are sold, while the season allows purchases.
class AOffersModule : public Orvo::Seasonality::UniqueSeasonModule {
public:
    void Initialize() override;
    void Terminate() override { UpdateNotifications(); }
    void OnSeasonStateChanged(SeasonState) override { UpdateNotifications(); }
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

    bool IsSelling() const;

protected:
    // Counts a purchase of the offer. Returns false if the offer doesn't belong to this module.
    virtual bool CountPurchase(const std::string& offerID) = 0;
    virtual void UpdateNotifications() = 0;
    void Refresh();

private:
    void OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase);
};

// Saves how often the player has bought each offer of an OffersModule in one season.
class OffersModuleData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<OffersModuleData>& type);
    int OfferPurchases(const std::string& offerID) const;
    void CountOfferPurchase(const std::string& offerID);

private:
    std::map<std::string, int> _offerPurchases;
};

class OffersModule : public AOffersModule {
public:
    struct OfferEntry {
        static void Describe(Engine::TypeBuilder<OfferEntry>& type);
        Engine::Ref<ABaseOfferDefinitionProvider> Offer;
        int PurchaseCount = 1;  // maximum number of purchases
    };
    static void Describe(Engine::TypeBuilder<OffersModule>& type);

    using Offers = std::vector<std::unique_ptr<Orvo::UniversalOffers::AResoldOffer>>;
    const Offers& GetOffers() const { return _resoldOffers; }
    int GetOfferPurchaseCount(const ABaseOfferDefinitionProvider& offer) const;
    std::vector<Orvo::Currencies::ABaseCurrencyDefinition*> GetPurchaseCurrenciesFromOffers() const;
    void Initialize() override;

protected:
    bool CountPurchase(const std::string& offerID) override;
    void UpdateNotifications() override;

private:
    bool HasFreeOffer() const;

    std::vector<OfferEntry> _offers;                                               // the offers, each with its maximum number of purchases
    Engine::Ref<GlobalNotificationHolder> _freeOffersAvailableNotificationHolder;  // the badge that is on while an offer is free
    Offers _resoldOffers;
};

// The state of an offer in a chain. The offers of a chain must be bought in order, and the last one is the best.
enum class OfferChainEntryState { ReadyToPurchase = 0, Purchased = 1, Locked = 2, NextPage = 3 };

class OfferChainPageDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<OfferChainPageDefinition>& type);

    std::vector<Engine::Ref<ABaseOfferDefinitionProvider>> Offers;          // the offers in their order
    Engine::Ref<Orvo::VisualPresets::VisualPresetDefinition> VisualPreset;  // the look of the page
    Engine::Ref<Skins::HeroDefinition> FeaturedHero;                        // the hero that the last offer of the page contains
};

class OfferChainPageDefinitionsTranslator
    : public Orvo::Saving::DefinitionsTranslator<OfferChainPageDefinition, OfferChainPageDefinitionsTranslator> {};

class OfferChainModuleData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<OfferChainModuleData>& type);
    int PurchasedOffers() const { return _purchasedOffers; }
    void SetPurchasedOffers(int count) { Change(_purchasedOffers, count); }
    bool Seen() const { return _seen; }
    void SetSeen() { Change(_seen, true); }

private:
    int _purchasedOffers = 0;
    bool _seen = false;
};

class OfferChainModule : public AOffersModule, public Orvo::Seasonality::IModuleWithWindow {
public:
    static void Describe(Engine::TypeBuilder<OfferChainModule>& type);

    int PageCount() const { return static_cast<int>(_pages.size()); }
    const OfferChainPageDefinition& Page(int index) const { return *_pages.at(index); }
    int PurchasedOffers() const;
    // Makes the offer with this index the next one. Grants nothing.
    void SetPurchasedOffers(int count);
    int TotalOffers() const { return GetPageStartOfferIndex(PageCount()); }
    bool HasRemainingOffers() const { return PurchasedOffers() < TotalOffers(); }
    int GetPageStartOfferIndex(int page) const;
    // Returns the index of the first page on which an offer isn't bought yet, or PageCount() if everything is bought.
    int CurrentPageIndex() const;
    OfferChainEntryState GetEntryState(int page, int offer) const;
    // Returns the offer at this place of the chain. The player can only buy it after all offers before it.
    Orvo::UniversalOffers::AResoldOffer* GetOffer(int page, int offer) const;
    // Returns the hero to show on the page, or null if there is none. A hero whom the player owns isn't shown, because the player only gets shards.
    Skins::HeroDefinition* FeaturedHero(int page) const;
    // Returns true if the last offer of the page is free.
    bool IsLastOfferFree(int page) const;
    Orvo::Rewards::Reward GenerateFinalReward() const;

    bool Seen() const;
    void MarkSeen();
    bool IsActive() const override { return Orvo::Conditions::ConditionExtensions::TryEvaluate(_unlockRequirement); }
    std::optional<Window> TryGetWindowWithContext() override;
    void Initialize() override;
    void OnSeasonStateChanged(SeasonState newState) override;
    void OnOfflineSeasonEnd() override { SendLeftovers(); }
    // Sends free offers by letter if the player has unlocked them by buying the offers before them, but hasn't claimed them.
    void SendLeftovers() override;

protected:
    bool CountPurchase(const std::string& offerID) override;
    void UpdateNotifications() override;

private:
    bool MayHaveBadge() const;  // false in overtime, although the offers are still sold
    bool IsNew() const;
    bool HasFreeOffer() const;

    std::vector<Engine::Ref<OfferChainPageDefinition>> _pages;              // the pages in their order
    Engine::Ref<Orvo::View::WindowDefinition> _offerChainWindow;            // the window that shows the offers
    std::shared_ptr<Orvo::Unlockables::IRequirement> _unlockRequirement;    // the chain is only available while this is met
    Engine::Ref<GlobalNotificationHolder> _freeOfferAvailableNotification;  // the badge for a free offer
    Engine::Ref<GlobalNotificationHolder> _newChainAvailableNotification;   // the badge for a chain that the player hasn't seen
    std::vector<std::unique_ptr<Orvo::UniversalOffers::AResoldOffer>> _chain;
};

// True if a chain is active and the player can still buy something in it.
class OfferChainAvailableRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<OfferChainAvailableRequirement>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    using SeasonalityManager = Orvo::Seasonality::SeasonalityManager;
    void OnSeasonStateChanged(Orvo::Seasonality::SeasonInstance&, SeasonState) { Rebind(); }
    void OnModuleChanged(Orvo::Seasonality::SeasonInstance*, Orvo::Seasonality::ASeasonModule&) { DispatchStateChanged(); }
    void Rebind();

    Engine::Ref<SeasonModuleID> _moduleID;  // the OfferChainModule of the season
    Orvo::Core::Subscriptions _chain;       // listeners to the active chain
};

// Opens the chain automatically until the player has seen it in this season.
class OfferChainPopupTask : public Orvo::TaskQueue::AWindowPopupTaskWithCooldown {
public:
    static void Describe(Engine::TypeBuilder<OfferChainPopupTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    Engine::Ref<SeasonModuleID> _moduleID;
};

}  // namespace Entities::Seasonality
