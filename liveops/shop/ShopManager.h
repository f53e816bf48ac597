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
#include "liveops/shop/MissingMoney.h"

namespace Orvo::View {
class IScreenDefinition;
class WindowDefinition;
}  // namespace Orvo::View
namespace Orvo::UniversalOffers {
class OfferManager;
struct PurchaseContext;
}  // namespace Orvo::UniversalOffers

namespace Entities::Shop {

// A part of the shop, such as that for coins. It is there while its requirement is met.
class ShopSectionID : public Orvo::DataStructures::ScriptableID {
public:
    static void Describe(Engine::TypeBuilder<ShopSectionID>& type);
    bool IsUnlocked() const { return Orvo::Conditions::ConditionExtensions::TryEvaluate(_requirement); }
    bool Sells(const Orvo::Currencies::ABaseCurrencyDefinition* currency) const { return Engine::Holds(_currencies, currency); }
    void Follow(bool follow, const Engine::Action<>& onChanged) const;

private:
    std::vector<Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition>> _currencies;
    std::shared_ptr<Orvo::Unlockables::IRequirement> _requirement;
};

// What the shop is opened with: the section that the player is looking for, or none for its beginning.
struct ShopOpenContext {
    Engine::Ref<ShopSectionID> SectionToScrollTo;
};

// When the player is asked before he spends.
struct PurchaseConfirmation {
    static void Describe(Engine::TypeBuilder<PurchaseConfirmation>& type);
    bool IsNeeded(std::span<const Orvo::Currencies::CurrencyAmount> prices) const;

    Engine::Ref<Orvo::View::WindowDefinition> Window;
    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> TargetCurrency;
    int MinimumAmount = 0;
    Engine::Ref<Orvo::DataStructures::AVariable<bool>> Enabled;  // the player's choice
};

// Opens the shop for everybody who has something to sell.
class ShopManager : public Orvo::Core::AServiceManager<ShopManager>,
                    public Orvo::Currencies::IShopping,
                    public Utils::IShopSections {
public:
    using Currency = Orvo::Currencies::ABaseCurrencyDefinition;
    static void Describe(Engine::TypeBuilder<ShopManager>& type);

    bool IsUnlocked() const { return Orvo::Conditions::ConditionExtensions::TryEvaluate(_unlockRequirement); }
    Orvo::Utils::SafeSignal<> UnlockedSignal;  // that may have changed
    bool IsSectionUnlocked(const std::string& sectionName) const override;
    // None for a currency that isn't sold.
    ShopSectionID* TryGetSectionByCurrency(const Currency* currency) const;
    Orvo::View::WindowDefinition* Window() const { return _window.Get(); }
    const PurchaseConfirmation& Confirmation() const { return _confirmation; }

    // For who has just found that he lacks it, and says so in passing.
    bool OpenShop(Currency* currency) override;
    bool OfferMissing(const Orvo::Currencies::CurrencyAmount& missing) override;
    // Where that currency is, also when the shop is open already. What it doesn't sell it says beside what was touched.
    bool ShowCurrency(Currency* currency);
    // The whole of it, as a place of its own.
    Orvo::View::IScreenDefinition* Screen() const { return _screen.Get(); }
    bool OpenShopScreen();
    // By its name, in any letters; none where there is no such section.
    ShopSectionID* TryGetSectionByID(std::string_view sectionID) const;
    void SayNotSold() override;
    Engine::Task<Orvo::Currencies::PurchaseConfirmResult>
    ConfirmPrice(std::vector<Orvo::Currencies::CurrencyAmount> prices) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;
    void RegisterService() override;
    void UnregisterService() override;

private:
    void SayNotEnough(const Currency& currency, const Engine::StageObject* beside) const;
    void OnOffers(Orvo::UniversalOffers::OfferManager& offers);
    void OnOfferFailed(const Orvo::UniversalOffers::PurchaseContext& purchase);

    Engine::Ref<Orvo::View::WindowDefinition> _window;
    Engine::Ref<Orvo::View::IScreenDefinition> _screen;
    std::shared_ptr<Orvo::Unlockables::IRequirement> _unlockRequirement;
    std::vector<Engine::Ref<ShopSectionID>> _sections;
    MerchantsOffers _offersForMissing;  // of what the player may lack
    Engine::Ref<Orvo::View::WindowDefinition> _missingWindow;
    PurchaseConfirmation _confirmation;
    Orvo::Localization::EngineLocalizedString _notEnough;
    Orvo::Localization::EngineLocalizedString _notSold;
};

class ShopUnlockedRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<ShopUnlockedRequirement>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override;
};

}  // namespace Entities::Shop
