#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/economy/rewards/RarityDefinition.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/stats/Fwd.h"
#include "framework/stats/modifiers/IModifierTemplate.h"

// Gems, which the player puts into the sockets of the hero's equipment. In the game's texts they are called runes.
namespace Entities::Equipment {

class EquipmentItemTypeDefinition;
class GemInstance;

// The effect of a gem. It grows with the rarity of the gem.
class GemBonusDefinition : public Orvo::Saving::SavedDefinition {
public:
    using Templates = std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>;
    static void Describe(Engine::TypeBuilder<GemBonusDefinition>& type);

    const Orvo::VisualPresets::VisualPresetBundle& Visual() const { return _visual; }
    // Returns the modifiers. Their level is the number of the gem's rarity.
    const Templates& RarityModifierTemplates() const { return _rarityModifierTemplates; }
    // Returns the lowest rarity that can have this bonus, or null if all can.
    Orvo::Rewards::RarityDefinition* StartingRarity() const { return _startingRarity.Get(); }
    // Returns true if gems for this item can have the bonus. An empty _supportedEquipmentItemTypes allows all items.
    bool Supports(const EquipmentItemTypeDefinition& item) const;
    // Returns false if the bonus is locked, or if it is for towers that the player doesn't have yet. Rewards with random gems don't contain such a
    // bonus, but merging gems or changing their bonus can still produce it.
    bool IsUnlocked() const;

private:
    Orvo::VisualPresets::VisualPresetBundle _visual;  // name and icon
    // The items whose gems can have this bonus. An empty list means all items.
    std::vector<Engine::Ref<EquipmentItemTypeDefinition>> _supportedEquipmentItemTypes;
    // The lowest rarity of gems that can have this bonus. If null, gems of all rarities can have it.
    Engine::Ref<Orvo::Rewards::RarityDefinition> _startingRarity;
    // The modifiers of this bonus. Their level is the number of the gem's rarity.
    Templates _rarityModifierTemplates;
    // The condition for getting gems with this bonus as random rewards.
    std::shared_ptr<Orvo::Unlockables::IRequirement> _unlockRequirement;
};

class GemDefinitionsTranslator : public Orvo::Saving::DefinitionsTranslator<GemBonusDefinition, GemDefinitionsTranslator> {};

// A gem for one item. It gets its InstanceID when it is added to the player's gems.
class GemInstance : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<GemInstance>& type);
    GemInstance() = default;
    GemInstance(GemBonusDefinition& bonus, EquipmentItemTypeDefinition& item, Orvo::Rewards::RarityDefinition& rarity)
        : _bonusDefinition(&bonus), _itemType(&item), _rarity(&rarity), _isNew(true) {}
    std::shared_ptr<GemInstance> GetCopy() const;  // the copy has no ID

    // Saves store equal gems as a pile: one gem with the IDs of the others. PileUp creates the piles, and SpreadOut restores the single gems.
    using Gems = std::vector<std::shared_ptr<GemInstance>>;
    static Gems PileUp(const Gems& gems);
    static Gems SpreadOut(const Gems& piles);  // returns the single gems, sorted by ID

    static constexpr int HighestID = 1'000'000'000;  // the limit for IDs in a save, so that new IDs never overflow
    int InstanceID() const { return _instanceID; }
    void SetInstanceID(int id) { _instanceID = id; }
    // Returns false if a definition of the gem was removed from the game. Such a gem stays in the save.
    bool IsValid() const;
    GemBonusDefinition* BonusDefinition() const { return _bonusDefinition.Get(); }
    void SetBonusDefinition(GemBonusDefinition& bonus);
    EquipmentItemTypeDefinition* ItemType() const { return _itemType.Get(); }
    Orvo::Rewards::RarityDefinition* Rarity() const { return _rarity.Get(); }
    std::string AnalyticsID() const;  // equal for all gems with this item and rarity
    // Returns true until the player has looked at the gem.
    bool IsNew() const { return _isNew; }
    void SetNew(bool isNew) { Set(_isNew, isNew); }
    // Returns true if the player has excluded the gem from merging.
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
