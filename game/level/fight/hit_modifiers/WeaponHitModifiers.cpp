/*
 * Keeps a weapon's own copies of its hit modifiers, registers them with the ModifierManager, and
 * hands out a separate set of copies for shots. Adding or removing a modifier, or a change of one
 * of its variables, drops that set, and ForShot builds it again when next asked. Hit runs the
 * modifiers of a set on the target and then deals the damage.
 */
#include "game/level/fight/hit_modifiers/WeaponHitModifiers.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/hit_modifiers/Hits.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Modifiers::ModifierManager;

void WeaponHitModifiers::Initialize(const HitModifiers& originals, std::string_view ownerFilter, const Engine::Object& owner) {
    Clear();
    for (std::size_t i = 0; i < originals.size(); ++i) {
        if (originals[i]) Add(*originals[i], ownerFilter);
        else Debug::LogError(fmt::format("[{}] {} has a null hit modifier at index {}", Engine::Type::NameOf(owner), owner.Name(), i));
    }
}

AHitModifier& WeaponHitModifiers::Add(const AHitModifier& original, std::string_view ownerFilter) {
    // Works on a copy, so that the filters and bonuses of this weapon do not change the original.
    std::shared_ptr<AHitModifier> modifier = original.GetCopy();
    modifier->SetOwnerModifierFilters(ownerFilter);
    auto* manager = AGame::Service<ModifierManager>();
    // Effects of enemies get no bonuses. They have no filter, so the bonuses of the player would strengthen them too.
    auto* multiReceiver = ownerFilter.empty() ? nullptr : Engine::As<IHitModifierWithMultipleModifierReceivers>(modifier.get());
    if (multiReceiver) {
        for (auto* receiver : multiReceiver->GetAdditionalModifierReceivers()) {
            receiver->ClearModifierFilters();
            receiver->AddModifierFilter(std::string(ownerFilter));
            if (manager) manager->AddReceiver(*receiver);
        }
    }
    if (manager) manager->AddReceiver(*modifier);
    Watch(*modifier);
    ClearShotCopies();
    return *_modifiers.emplace_back(std::move(modifier));
}

void WeaponHitModifiers::Remove(const AHitModifier& modifier) {
    auto found = std::ranges::find(_modifiers, &modifier, [](const auto& candidate) { return candidate.get(); });
    if (found == _modifiers.end()) return;
    // Holds the modifier while it is erased and unregistered; the argument may refer to the very
    // object that the list owns, as it does in Clear.
    std::shared_ptr<AHitModifier> removed = *found;
    _modifiers.erase(found);
    ClearShotCopies();
    auto* manager = AGame::Service<ModifierManager>();
    if (!manager) return;
    manager->RemoveReceiver(*removed);
    if (auto* multiReceiver = Engine::As<IHitModifierWithMultipleModifierReceivers>(removed.get())) {
        for (auto* receiver : multiReceiver->GetAdditionalModifierReceivers()) manager->RemoveReceiver(*receiver);
    }
}

void WeaponHitModifiers::Clear() {
    while (!_modifiers.empty()) Remove(*_modifiers.back());
}

void WeaponHitModifiers::Watch(AHitModifier& modifier) {
    // The shot copies hold values of their own, so each variable needs this listener; without it,
    // a later bonus would not reach the next shot.
    auto watch = [&](Orvo::Modifiers::IModifierReceiver& receiver) {
        for (auto* variable : receiver.GetAllModifiableVariables())
            variable->ValueChanged().AddListener({this, &WeaponHitModifiers::ClearShotCopies});
    };
    watch(modifier);
    if (auto* multiReceiver = Engine::As<IHitModifierWithMultipleModifierReceivers>(&modifier)) {
        for (auto* receiver : multiReceiver->GetAdditionalModifierReceivers()) watch(*receiver);
    }
}

// Shots between two changes share one set. Whoever still holds an older set keeps its modifiers,
// because a change leads to a new set instead of altering the old one.
std::shared_ptr<const HitModifiers> WeaponHitModifiers::ForShot() {
    if (!_shotCopies) {
        auto copies = std::make_shared<HitModifiers>();
        for (const auto& modifier : _modifiers) copies->push_back(modifier->GetCopy());
        _shotCopies = std::move(copies);
    }
    return _shotCopies;
}

void WeaponHitModifiers::Modify(const HitModifiers& modifiers, IDamageable& target, const AttackInfo& attack) {
    // A modifier may change the list.
    for (std::size_t i = 0; i < modifiers.size(); ++i) {
        // This pointer of its own keeps the modifier alive even if its hit removes it from the
        // list.
        std::shared_ptr<AHitModifier> modifier = modifiers[i];
        if (modifier) Engine::Guarded("A hit modifier", [&] { modifier->ModifyHit(target, attack); });
    }
}

void WeaponHitModifiers::Hit(const HitModifiers& modifiers, IUnit* attacker, IDamageable& target, const AttackInfo& attack,
                             const std::optional<Engine::Vector3>& position) {
    if (!target.IsAlive()) return;
    // The modifiers must run first, so that their changes to the target are in place when the
    // damage is rolled.
    Modify(modifiers, target, attack);
    Hits::InitiateAttack(attacker, target, attack, position);
}

}  // namespace Entities::Level
