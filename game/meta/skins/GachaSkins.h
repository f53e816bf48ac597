#pragma once

#include <functional>

#include "framework/core/events/IEvent.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "game/meta/skins/HeroUpgradingConfig.h"
#include "game/meta/skins/SkinManager.h"

namespace Orvo::Currencies {
class CurrencyDefinitionInt;
class CurrencyPocket;
struct CurrencyChange;
}  // namespace Orvo::Currencies
namespace Orvo::Modifiers {
class ILevelableModifierTemplate;
class ModifierManager;
}  // namespace Orvo::Modifiers
namespace Orvo::Rewards {
class RarityDefinition;
}
namespace Entities::Level {
class AActiveAbilityDefinition;
class DamageTypeDefinition;
}  // namespace Entities::Level

namespace Entities::Skins {

using Orvo::Currencies::CurrencyAmount;
using Orvo::Currencies::CurrencyDefinitionInt;
using Orvo::Rewards::RarityDefinition;
using ActiveAbilities = std::vector<Engine::Ref<Level::AActiveAbilityDefinition>>;

class GachaSkinSaveData : public SkinSaveData {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinSaveData>& type);
    int GachaCurrency() const { return _gachaCurrency; }
    void SetGachaCurrency(int amount) { Change(_gachaCurrency, std::max(amount, 0)); }
    int StarLevel() const { return _starLevel; }
    void SetStarLevel(int level) { Change(_starLevel, level); }

private:
    int _gachaCurrency = 0;
    int _starLevel = 0;
};
class AGachaSkinModuleSaveData : public ASkinModuleSaveDataOf<GachaSkinSaveData> {
public:
    static void Describe(Engine::TypeBuilder<AGachaSkinModuleSaveData>& type) { type.Base<ASkinModuleSaveDataOf<GachaSkinSaveData>>(); }
};

// A skin that is collected in shards: so many unlock it, and more raise its stars, from 1 up. It brings bonuses for who has it, and others
// for who wears it; both grow with the stars.
class AGachaSkinDefinition : public ABaseSkinDefinition {
public:
    using ModifierTemplates = std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>;
    static void Describe(Engine::TypeBuilder<AGachaSkinDefinition>& type);

    HeroUpgradingConfig* UpgradingConfig() const { return _upgradingConfig.Get(); }
    Level::DamageTypeDefinition* DamageType() const { return _damageType.Get(); }
    RarityDefinition* Rarity() const { return _rarity.Get(); }
    bool OnlyUnlockableViaEvent() const { return _onlyUnlockableViaEvent; }
    const ModifierTemplates& EquippedModifierTemplates() const { return _equippedModifierTemplates; }
    const ModifierTemplates& CollectionModifierTemplates() const { return _collectionModifierTemplates; }
    virtual std::string ModifierIdPrefix() const { return "skin"; }
    // That whoever wears it has in a battle.
    virtual const Skins::ActiveAbilities& ActiveAbilities() const;
    std::vector<const VisualPresetBundle*> GetVisuals() const override;
    const VisualPresetBundle* GachaCurrencyVisuals() const;

    Orvo::Utils::SafeSignal<> OnCurrencyChanged;  // its own shards
    Orvo::Utils::SafeSignal<> OnStarLevelChanged;

    int GachaCurrency() const { return GachaSaveData() ? GachaSaveData()->GachaCurrency() : 0; }
    void SetGachaCurrency(int amount);
    void AddGachaCurrency(int amount);  // stops at the largest number
    int StarLevel() const { return GachaSaveData() ? GachaSaveData()->StarLevel() : 0; }  // 0 while it is locked
    int MaxStarLevel() const { return _upgradingConfig ? _upgradingConfig->MaxLevel() : 0; }
    bool IsMaxStarLevel() const { return StarLevel() >= MaxStarLevel(); }
    int GetLevelForModifiers() const { return StarLevel(); }

    // -1 for what can't be bought.
    int GetUnlockCost() const { return _upgradingConfig ? _upgradingConfig->GetCurrencyCostForLevel(1) : -1; }
    int GetNextUpgradeCost() const { return _upgradingConfig ? _upgradingConfig->GetCurrencyCostForLevel(StarLevel() + 1) : -1; }
    // Up to its last star.
    int GetRemainingUpgradeCost() const;
    // More shards than these are of no use to it. A locked one takes any number.
    int GetRemainingCurrencyCapacity() const;
    bool IsSaturated() const { return IsUnlocked() && GachaCurrency() >= GetRemainingUpgradeCost(); }
    // What stands in for missing shards; not defined when its rarity has none.
    CurrencyAmount UniversalCurrencyAmount() const;
    int GetTotalAvailableCurrency() const;

    bool CanUnlock() const;
    bool CanUpgradeStarLevel() const;
    // Takes the shards and gives the star in one go.
    bool TryUnlockWithCurrency();
    bool TryUpgradeStarLevel();

    Orvo::Modifiers::ModifierList GetEquippedModifiers(Orvo::Modifiers::IModifierProvider& provider) const;
    Orvo::Modifiers::ModifierList GetCollectionModifiers(Orvo::Modifiers::IModifierProvider& provider) const;

    void Initialize(ASkinModuleDefinition& module, SkinSaveData& skinSaveData) override;

protected:
    void HandleUnlocked() override { SetStarLevel(1); }

private:
    GachaSkinSaveData* GachaSaveData() const { return Engine::As<GachaSkinSaveData>(SkinData()); }
    void SetStarLevel(int level);
    // Its own shards first.
    bool TrySpendCombinedCurrency(int cost, const std::function<void()>& give);
    Orvo::Modifiers::ModifierList ModifiersOf(const ModifierTemplates& templates, const char* use,
                                              Orvo::Modifiers::IModifierProvider& provider) const;

    Engine::Ref<HeroUpgradingConfig> _upgradingConfig;
    Engine::Ref<Level::DamageTypeDefinition> _damageType;
    Engine::Ref<RarityDefinition> _rarity;
    bool _onlyUnlockableViaEvent = false;
    ModifierTemplates _equippedModifierTemplates;
    ModifierTemplates _collectionModifierTemplates;
};

class IUniversalCurrencyProvider {
public:
    virtual ~IUniversalCurrencyProvider() = default;
    // Not defined where the rarity has none.
    virtual CurrencyAmount GetUniversalCurrencyAmount(const RarityDefinition* rarity) const = 0;
    virtual void AddUniversalCurrency(const RarityDefinition* rarity, int amount) = 0;
    // Gives what it is spent on in the same go.
    virtual bool TrySpendUniversalCurrency(const RarityDefinition* rarity, int amount, std::function<bool()> give) = 0;
};
class IGachaSkinModuleVisualsProvider {
public:
    virtual ~IGachaSkinModuleVisualsProvider() = default;
    virtual const VisualPresetBundle& GachaCurrencyVisuals() const = 0;
};

// A kind of such skins. It brings their bonuses into every battle.
class AGachaSkinModule : public ASkinModuleDefinition,
                         public IUniversalCurrencyProvider,
                         public IGachaSkinModuleVisualsProvider,
                         public Orvo::Modifiers::IModifierProvider {
public:
    struct RarityUniversalCurrencyEntry {
        static void Describe(Engine::TypeBuilder<RarityUniversalCurrencyEntry>& type);
        Engine::Ref<RarityDefinition> Rarity;
        Engine::Ref<CurrencyDefinitionInt> Currency;
    };

    static void Describe(Engine::TypeBuilder<AGachaSkinModule>& type);
    std::vector<AGachaSkinDefinition*> GetAllGachaSkins() const;
    // One that he didn't pay for; he hasn't seen it yet.
    void UnlockGachaSkin(AGachaSkinDefinition& skin);

    Orvo::Utils::SafeSignal<> SkinUnlockedSignal;
    Orvo::Utils::SafeSignal<> SkinsChangedSignal;
    Orvo::Utils::SafeSignal<> UniversalCurrencyChangedSignal;

    CurrencyDefinitionInt* GetCurrencyForRarity(const RarityDefinition* rarity) const;
    CurrencyAmount GetUniversalCurrencyAmount(const RarityDefinition* rarity) const override;
    void AddUniversalCurrency(const RarityDefinition* rarity, int amount) override;
    bool TrySpendUniversalCurrency(const RarityDefinition* rarity, int amount, std::function<bool()> give) override;
    const VisualPresetBundle& GachaCurrencyVisuals() const override { return _gachaCurrencyVisuals; }

    Orvo::Modifiers::ModifierList GetCurrentModifiers() override;
    Engine::Signal<IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }

    // Whether something is new or can be bought.
    bool HasUpgradeableOrNewSkin() const;
    virtual void RefreshNotifications();

    void Load(SkinSystemSaveData& data) override;
    void OnAllModulesLoaded() override;

protected:
    void PlayModeEnded() override;
    void OnEquippedSkinChanged() override { OnSkinsChanged(); }
    virtual bool HasAdditionalNotifications() const { return false; }
    // Views hear of it at once; the bonuses follow when the frame ends, once for all that has changed in it.
    void OnSkinsChanged();

private:
    void OnUniversalCurrencyChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&);
    void OnModifierManager(Orvo::Modifiers::ModifierManager& manager);
    void UpdateModifiers() { _modifiersUpdated.Dispatch(*this); }

    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _upgradeNotificationHolder;
    VisualPresetBundle _gachaCurrencyVisuals;
    std::vector<RarityUniversalCurrencyEntry> _universalCurrencyEntries;
    Engine::Ref<Orvo::Modifiers::ModifierManager> _modifierManager;
    Engine::Signal<IModifierProvider&> _modifiersUpdated;
};

// For the whole game
struct EventGachaSkinUnlocked : Orvo::Core::IEvent {
    AGachaSkinDefinition* Skin = nullptr;
    bool ViaCurrency = false;
    int GachaCurrencySpent = 0;
};
struct EventGachaSkinUpgraded : Orvo::Core::IEvent {
    AGachaSkinDefinition* Skin = nullptr;
    int FromStarLevel = 0;
    int ToStarLevel = 0;
    int GachaCurrencySpent = 0;
    int UniversalCurrencySpent = 0;
};

}  // namespace Entities::Skins
