#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/stats/attributes/AttributeSet.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/attributes/ModifierConstraints.h"
#include "game/level/fight/attributes/StatOwners.h"
#include "game/meta/equipment/EquipmentItems.h"

namespace Entities::Equipment {

class SocketedEquipmentManager;

// Calculates the sum of each attribute, such as the hero's power, over the hero and all items of equipment. The hero's power raises the hero's damage
// in battles. This service also provides the modifiers of all items and equipped gems for battles.
class EquipmentPower : public Level::WithStats<Orvo::Core::AServiceManager<EquipmentPower>, Level::Stat<Level::IHeroPowerVariableOwner>>,
                       public Orvo::Attributes::IAttributeSetHolder,
                       public Orvo::Modifiers::IModifierProvider,
                       public Level::IPlayerVariableOwner {
public:
    using AttributeDefinition = Orvo::Attributes::AttributeDefinition;
    using AttributeValue = Orvo::Attributes::AttributeValue;
    using LevelOf = Engine::FunctionRef<int(EquipmentItemTypeDefinition&)>;
    static void Describe(Engine::TypeBuilder<EquipmentPower>& type);

    // Returns only the base attributes, without those of the equipped hero and the items.
    const Orvo::Attributes::IAttributeSet& GetAttributeSet() const override { return _baseAttributeSet; }
    std::optional<AttributeValue> TryGetAttributeValue(const AttributeDefinition& attribute, std::optional<int> level = {}) const override;
    using IAttributeSetHolder::TryGetAttributeValue;
    // Returns the sum that the attribute would have if the items had the levels that levelOf returns.
    std::optional<AttributeValue> TryGetTotal(const AttributeDefinition& attribute, LevelOf levelOf) const;
    float GetPowerWith(LevelOf levelOf) const;

    Orvo::Modifiers::ModifierList GetCurrentModifiers() override;
    Engine::Signal<IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void ListenTo(SocketedEquipmentManager& equipment);
    void ListenToSkins(Level::IEquippedSkins& skins);
    void Refresh();
    void OnPowerChanged();
    void NotifyBonusesChanged();
    float SumPower(LevelOf levelOf) const;

    Orvo::Attributes::AttributeSet _baseAttributeSet;
    std::shared_ptr<Orvo::Modifiers::AFloatValueModifier> _damageModifierTemplate;
    Engine::Ref<SocketedEquipmentManager> _equipment;
    float _powerInModifiers = 0;
    Engine::Signal<IModifierProvider&> _modifiersUpdated;
};

}  // namespace Entities::Equipment
