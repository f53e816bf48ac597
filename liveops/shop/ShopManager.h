#pragma once

#include "framework/core/definitions/ScriptableID.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/economy/IShopping.h"
#include "framework/saving/variables/AVariable.h"
#include "framework/stats/conditions/ShopSectionBoolCondition.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Orvo::View {
class WindowDefinition;
}

namespace Entities::Shop {

// A part of the shop, such as that for coins.
class ShopSectionID : public Orvo::DataStructures::ScriptableID {};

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

    // Where that currency is, also when the shop is open already. What it doesn't sell it says in passing, beside what
    // was touched.
    bool OpenShop(Currency* currency) override;
    Engine::Task<Orvo::Currencies::PurchaseConfirmResult>
    ConfirmPrice(std::vector<Orvo::Currencies::CurrencyAmount> prices) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;
    void RegisterService() override;
    void UnregisterService() override;

private:
    struct Section {
        static void Describe(Engine::TypeBuilder<Section>& type);
        Engine::Ref<ShopSectionID> ID;
        std::vector<Engine::Ref<Currency>> Currencies;
        bool IsUnlocked = true;
    };
    void SayNotEnough(const Currency& currency) const;

    Engine::Ref<Orvo::View::WindowDefinition> _window;
    std::shared_ptr<Orvo::Unlockables::IRequirement> _unlockRequirement;
    std::vector<Section> _sections;
    PurchaseConfirmation _confirmation;
    Orvo::Localization::EngineLocalizedString _notEnough;
};

class ShopUnlockedRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<ShopUnlockedRequirement>& type);
    void RegisterListeners() override;
    void UnregisterListeners() override;

protected:
    bool GetValue() const override;

private:
    void OnShop(ShopManager& shop);
};

}  // namespace Entities::Shop
