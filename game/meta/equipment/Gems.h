#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/economy/rewards/RarityDefinition.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/stats/modifiers/IModifierTemplate.h"

namespace Orvo::Unlockables {
class IRequirement;
}

// What the player sets into the hero's equipment. He knows them as runes.
namespace Entities::Equipment {

class EquipmentItemTypeDefinition;
class GemInstance;

// What a gem does; the rarer the gem, the more of it.
class GemBonusDefinition : public Orvo::Saving::SavedDefinition {
public:
    using Templates = std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>;
    static void Describe(Engine::TypeBuilder<GemBonusDefinition>& type);

    const Orvo::VisualPresets::VisualPresetBundle& Visual() const { return _visual; }
    // Each at the level that is the rarity's number.
    const Templates& RarityModifierTemplates() const { return _rarityModifierTemplates; }
    // None for any rarity.
    Orvo::Rewards::RarityDefinition* StartingRarity() const { return _startingRarity.Get(); }
    // An empty list allows all items.
    bool Supports(const EquipmentItemTypeDefinition& item) const;
    // Gems with a bonus that is still locked, or that is for towers which the player doesn't have yet, aren't given as rewards.
    bool IsUnlocked() const;

private:
    Orvo::VisualPresets::VisualPresetBundle _visual;
    std::vector<Engine::Ref<EquipmentItemTypeDefinition>> _supportedEquipmentItemTypes;
    Engine::Ref<Orvo::Rewards::RarityDefinition> _startingRarity;
    Templates _rarityModifierTemplates;
    std::shared_ptr<Orvo::Unlockables::IRequirement> _unlockRequirement;
};

class GemDefinitionsTranslator : public Orvo::Saving::DefinitionsTranslator<GemBonusDefinition, GemDefinitionsTranslator> {};

// One gem. It fits one item, and has a number from the moment when it is the player's.
class GemInstance : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<GemInstance>& type);
    GemInstance() = default;
    GemInstance(GemBonusDefinition& bonus, EquipmentItemTypeDefinition& item, Orvo::Rewards::RarityDefinition& rarity)
        : _bonusDefinition(&bonus), _itemType(&item), _rarity(&rarity), _isNew(true) {}
    std::shared_ptr<GemInstance> GetCopy() const;  // without a number

    // Saves hold equal gems as one, with the numbers of the others.
    using Gems = std::vector<std::shared_ptr<GemInstance>>;
    static Gems PileUp(const Gems& gems);
    static Gems SpreadOut(const Gems& piles);  // in the order of their numbers

    static constexpr int HighestID = 1'000'000'000;  // in a save; there is room for more
    int InstanceID() const { return _instanceID; }
    void SetInstanceID(int id) { _instanceID = id; }
    // False when something of it has left the game. Saves keep it all the same.
    bool IsValid() const;
    GemBonusDefinition* BonusDefinition() const { return _bonusDefinition.Get(); }
    void SetBonusDefinition(GemBonusDefinition& bonus);
    EquipmentItemTypeDefinition* ItemType() const { return _itemType.Get(); }
    Orvo::Rewards::RarityDefinition* Rarity() const { return _rarity.Get(); }
    std::string AnalyticsID() const;  // the same for all gems of this item and rarity
    // The player hasn't looked at it yet.
    bool IsNew() const { return _isNew; }
    void SetNew(bool isNew) { Set(_isNew, isNew); }
    // The player keeps it out of merging.
    bool IsLockedForMerge() const { return _isLockedForMerge; }
    void SetLockedForMerge(bool isLocked) { Set(_isLockedForMerge, isLocked); }

    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> GetVisuals() const;
    Orvo::Modifiers::ModifierList GetRarityModifiers(Orvo::Modifiers::IModifierProvider* provider) const;

private:
    std::shared_ptr<GemInstance> GetTwin(int instanceID) const;
    void Set(bool& flag, bool value);

    int _instanceID = 0;
    std::optional<std::vector<int>> _othersInPile;
    Engine::Ref<GemBonusDefinition> _bonusDefinition;
    Engine::Ref<EquipmentItemTypeDefinition> _itemType;
    Engine::Ref<Orvo::Rewards::RarityDefinition> _rarity;
    bool _isNew = false;
    bool _isLockedForMerge = false;
};

}  // namespace Entities::Equipment
