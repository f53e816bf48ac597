#pragma once

#include <functional>

#include "framework/core/events/IEvent.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "game/level/draft/Fwd.h"
#include "game/meta/skins/HeroUpgradingConfig.h"
#include "game/meta/skins/SkinManager.h"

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

// A skin that is collected in shards. Shards unlock it and raise its stars, which start at 1. It adds modifiers for every player who owns it, and
// others while it is equipped. Both grow with the stars.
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
    // Returns the abilities that the player has in battles while the skin is equipped.
    virtual const Skins::ActiveAbilities& ActiveAbilities() const;
    std::vector<const VisualPresetBundle*> GetVisuals() const override;
    const VisualPresetBundle* GachaCurrencyVisuals() const;

    Orvo::Utils::SafeSignal<> OnCurrencyChanged;  // sent when the number of the skin's shards changes
    Orvo::Utils::SafeSignal<> OnStarLevelChanged;

    int GachaCurrency() const { return GachaSaveData() ? GachaSaveData()->GachaCurrency() : 0; }
    void SetGachaCurrency(int amount);
    void AddGachaCurrency(int amount);  // stops at the largest int
    // Returns 0 while the skin is locked. A newer version of the game may have saved more stars than this one has. They stay in the save.
    int StarLevel() const;
    int MaxStarLevel() const { return _upgradingConfig ? _upgradingConfig->MaxLevel() : 0; }
    bool IsMaxStarLevel() const { return StarLevel() >= MaxStarLevel(); }
    int GetLevelForModifiers() const { return StarLevel(); }

    // GetUnlockCost and GetNextUpgradeCost return -1 if there is nothing to buy.
    int GetUnlockCost() const { return _upgradingConfig ? _upgradingConfig->GetCurrencyCostForLevel(1) : -1; }
    int GetNextUpgradeCost() const { return _upgradingConfig ? _upgradingConfig->GetCurrencyCostForLevel(StarLevel() + 1) : -1; }
    // Returns the shards for all remaining stars.
    int GetRemainingUpgradeCost() const;
    // Returns how many more shards the skin can use. There is no limit while it is locked.
    int GetRemainingCurrencyCapacity() const;
    bool IsSaturated() const { return IsUnlocked() && GachaCurrency() >= GetRemainingUpgradeCost(); }
    // Returns the player's universal currency for the rarity of this skin. It replaces missing shards for further stars, but can't unlock the skin.
    // Returns an undefined amount if the rarity has no universal currency.
    CurrencyAmount UniversalCurrencyAmount() const;
    int GetTotalAvailableCurrency() const;

    bool CanUnlock() const;
    bool CanUpgradeStarLevel() const;
    // Returns true if the skin's card has a badge.
    bool IsMarked() const { return IsNew() || CanUpgradeStarLevel() || CanUnlock(); }
    // TryUnlockWithCurrency and TryUpgradeStarLevel take the price and add the star in one step. They return false and change nothing if that isn't
    // possible.
    bool TryUnlockWithCurrency();
    bool TryUpgradeStarLevel();

    Orvo::Modifiers::ModifierList GetEquippedModifiers(Orvo::Modifiers::IModifierProvider& provider) const;
    Orvo::Modifiers::ModifierList GetCollectionModifiers(Orvo::Modifiers::IModifierProvider& provider) const;

protected:
    void HandleUnlocked() override { SetStarLevel(1); }

private:
    GachaSkinSaveData* GachaSaveData() const { return Engine::As<GachaSkinSaveData>(SkinData()); }
    void SetStarLevel(int level);
    // Takes the price and calls give in one step. Takes the skin's own shards first, and universal currency for the rest. Returns false and takes
    // nothing if the player can't pay.
    bool TrySpendCombinedCurrency(int cost, const std::function<void()>& give);
    Orvo::Modifiers::ModifierList ModifiersOf(const ModifierTemplates& templates, const char* purpose,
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
    // Returns the player's universal currency for the rarity. Returns an undefined amount if the rarity has none.
    virtual CurrencyAmount GetUniversalCurrencyAmount(const RarityDefinition* rarity) const = 0;
    virtual void AddUniversalCurrency(const RarityDefinition* rarity, int amount) = 0;
    // Takes the currency and calls give in one step. Returns false and takes nothing if the player can't pay or give returns false.
    virtual bool TrySpendUniversalCurrency(const RarityDefinition* rarity, int amount, std::function<bool()> give) = 0;
};
class IGachaSkinModuleVisualsProvider {
public:
    virtual ~IGachaSkinModuleVisualsProvider() = default;
    virtual const VisualPresetBundle& GachaCurrencyVisuals() const = 0;
};

// A type of skins that are collected in shards. Provides their modifiers for battles.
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
    // Unlocks the skin without a price, and marks it as new.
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

    // Returns true if a skin is new, or can be unlocked or upgraded.
    bool HasUpgradeableOrNewSkin() const;
    virtual void RefreshNotifications();

    void Load(SkinSystemSaveData& data) override;
    void OnAllModulesLoaded() override;

protected:
    void OnEquippedSkinChanged() override { OnSkinsChanged(); }
    virtual bool HasAdditionalNotifications() const { return false; }
    // Notifies views immediately. The modifiers are updated once at the end of the frame.
    void OnSkinsChanged();

private:
    void OnUniversalCurrencyChanged();
    void UpdateModifiers() { _modifiersUpdated.Dispatch(*this); }

    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _upgradeNotificationHolder;
    VisualPresetBundle _gachaCurrencyVisuals;
    std::vector<RarityUniversalCurrencyEntry> _universalCurrencyEntries;
    Engine::Signal<IModifierProvider&> _modifiersUpdated;
};

// Global events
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
