#pragma once

#include "framework/core/definitions/ScriptableID.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/saving/variables/AVariable.h"
#include "framework/stats/conditions/ShopSectionBoolCondition.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "liveops/Fwd.h"
#include "liveops/shop/MissingMoney.h"

namespace Entities::Shop {

// A section of the shop, such as the one for coins. Hidden unless its requirement is met.
class ShopSectionID : public Orvo::DataStructures::ScriptableID {
public:
    static void Describe(Engine::TypeBuilder<ShopSectionID>& type);
    bool IsUnlocked() const { return !_isSwitchedOff && Orvo::Conditions::ConditionExtensions::TryEvaluate(_requirement); }
    bool IsSwitchedOff() const { return _isSwitchedOff; }
    void SwitchOff(bool isOff) { _isSwitchedOff = isOff; }
    bool Sells(const Orvo::Currencies::ABaseCurrencyDefinition* currency) const { return Engine::Holds(_currencies, currency); }
    Orvo::Unlockables::IRequirement* Requirement() const { return _requirement.get(); }

private:
    std::vector<Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition>> _currencies;  // the currencies that are sold in the section
    std::shared_ptr<Orvo::Unlockables::IRequirement> _requirement;                    // the section is only visible while this is met
    bool _isSwitchedOff = false;
};

// The conditions for the shop and its sections. Remote data can change them.
struct ShopSectionHandler {
    static void Describe(Engine::TypeBuilder<ShopSectionHandler>& type);
    std::string SectionName;
    bool IsUnlocked = true;  // if false, the section is hidden, even if its requirement is met
};
class ShopConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ShopConfig>& type);
    bool IsSwitchedOff(std::string_view sectionName) const;

    std::shared_ptr<Orvo::Unlockables::IRequirement> UnlockRequirement;
    std::vector<ShopSectionHandler> ShopSections;
};

// The context of the shop's window: the section to scroll to, or null for the start of the shop.
struct ShopOpenContext {
    Engine::Ref<ShopSectionID> SectionToScrollTo;
};

// Defines when the player must confirm a purchase.
struct PurchaseConfirmation {
    static void Describe(Engine::TypeBuilder<PurchaseConfirmation>& type);
    bool IsNeeded(std::span<const Orvo::Currencies::CurrencyAmount> prices) const;

    Engine::Ref<Orvo::View::WindowDefinition> Window;
    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> TargetCurrency;
    int MinimumAmount = 0;
    Engine::Ref<Orvo::DataStructures::AVariable<bool>> Enabled;  // the player's setting for confirmations; if null, they are always on
};

// Opens the shop for other features.
class ShopManager : public Orvo::Core::AServiceManager<ShopManager>, public Orvo::Currencies::IShopping, public Utils::IShopSections {
public:
    using Currency = Orvo::Currencies::ABaseCurrencyDefinition;
    static void Describe(Engine::TypeBuilder<ShopManager>& type);

    bool IsUnlocked() const { return !_config || Orvo::Conditions::ConditionExtensions::TryEvaluate(_config->UnlockRequirement); }
    Orvo::Utils::SafeSignal<> UnlockedSignal;  // sent when the result of IsUnlocked may have changed
    bool IsSectionUnlocked(const std::string& sectionName) const override;
    // Returns the section that sells the currency, or null if no unlocked section sells it.
    ShopSectionID* TryGetSectionByCurrency(const Currency* currency) const;
    Orvo::View::WindowDefinition* Window() const { return _window.Get(); }
    const PurchaseConfirmation& Confirmation() const { return _confirmation; }

    // Help a player who lacks a currency: open the shop at its section, or a window with an offer for the missing amount.
    bool OpenShop(Currency* currency) override;
    bool OfferMissing(const Orvo::Currencies::CurrencyAmount& missing) override;
    bool Sells(const Currency* currency) const override { return IsUnlocked() && TryGetSectionByCurrency(currency); }
    // Scrolls to the currency's section, also if the shop is already open. If the shop doesn't sell the currency, shows where else the player can get
    // it, or a message beside the clicked object.
    bool ShowCurrency(Currency* currency);
    // The shop as a screen of its own.
    Orvo::View::IScreenDefinition* Screen() const { return _screen.Get(); }
    bool OpenShopScreen();
    // Finds a section by its name, ignoring case. Returns null if there is none.
    ShopSectionID* TryGetSectionByID(std::string_view sectionID) const;
    void ShowNotSold() override;
    Engine::Task<Orvo::Currencies::PurchaseConfirmResult> ConfirmPrice(std::vector<Orvo::Currencies::CurrencyAmount> prices,
                                                                       Orvo::Currencies::Goods goods) override;

protected:
    void OnCreate() override;
    void RegisterService() override;
    void UnregisterService() override;

private:
    void ShowSources(Currency& currency) const;
    void ShowNotEnough(const Currency& currency, const Engine::StageObject* beside) const;
    void OnOffers(Orvo::UniversalOffers::OfferManager& offers);
    void OnOfferFailed(const Orvo::UniversalOffers::PurchaseContext& purchase);

    Engine::Ref<Orvo::View::WindowDefinition> _window;
    Engine::Ref<Orvo::View::IScreenDefinition> _screen;
    Engine::Ref<ShopConfig> _config;  // without it, the shop is always open
    std::vector<Engine::Ref<ShopSectionID>> _sections;
    MerchantsOffers _offersForMissing;  // offers for currencies that the player lacks
    Engine::Ref<Orvo::View::WindowDefinition> _missingWindow;
    Engine::Ref<Orvo::View::WindowDefinition> _sourcesWindow;
    PurchaseConfirmation _confirmation;
    Orvo::Localization::EngineLocalizedString _notEnough;
    Orvo::Localization::EngineLocalizedString _notSold;
};

class ShopUnlockedRequirement : public Orvo::Unlockables::AServiceRequirement<ShopManager, &ShopManager::UnlockedSignal> {
public:
    static void Describe(Engine::TypeBuilder<ShopUnlockedRequirement>& type);

protected:
    bool IsMet(const ShopManager& shop) const override { return shop.IsUnlocked(); }
};

}  // namespace Entities::Shop
