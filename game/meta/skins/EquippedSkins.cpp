/*
 * Answers what hero and wall the player has equipped by asking the SkinManager at the time of each
 * call, so the getters need no cache. Only the hero is also remembered, to send HeroChangedSignal
 * when a different one is equipped.
 */
#include "game/meta/skins/EquippedSkins.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "game/level/draft/abilities/ActiveAbilities.h"
#include "game/meta/skins/heroes/HeroSkins.h"
#include "game/meta/skins/walls/WallSkins.h"

namespace Entities::Skins {

using Orvo::Core::AGame;

// Returns the selected skin with the type that the module defines for it, or null if the manager,
// the module or the selection is missing. Callers therefore need only one null check.
template <class TModule>
static auto EquippedSkinOf() {
    auto* skins = AGame::Service<SkinManager>();
    auto* module = skins ? skins->TryGetModule<TModule>() : nullptr;
    return module ? module->SelectedTypedSkin() : nullptr;
}

std::vector<const Orvo::VisualPresets::VisualPresetBundle*> EquippedSkins::HeroVisuals() const {
    auto* hero = EquippedSkinOf<HeroSkinModule>();
    return hero ? hero->GetVisuals() : std::vector<const VisualPresetBundle*>();
}
std::vector<const Orvo::VisualPresets::VisualPresetBundle*> EquippedSkins::WallVisuals() const {
    auto* wall = EquippedSkinOf<WallSkinModule>();
    return wall ? wall->GetVisuals() : std::vector<const VisualPresetBundle*>();
}
Engine::DataSheet* EquippedSkins::Hero() const { return EquippedSkinOf<HeroSkinModule>(); }

std::vector<Level::AActiveAbilityDefinition*> EquippedSkins::ActiveAbilities() const {
    std::vector<Level::AActiveAbilityDefinition*> abilities;
    // The casts give both pointers one type, which the braced list needs. The hero's abilities
    // come before those of the wall.
    for (const AGachaSkinDefinition* skin : {static_cast<AGachaSkinDefinition*>(EquippedSkinOf<HeroSkinModule>()),
                                             static_cast<AGachaSkinDefinition*>(EquippedSkinOf<WallSkinModule>())}) {
        if (!skin) continue;
        for (const auto& ability : skin->ActiveAbilities()) {
            if (ability) abilities.push_back(ability.Get());
        }
    }
    return abilities;
}

void EquippedSkins::OnLoaded() {
    AServiceManager::OnLoaded();
    // The SkinManager may not be available yet, so the listener is added once it is.
    AGame::WhenService<SkinManager>().Then({this, &EquippedSkins::OnSkinManager});
}

void EquippedSkins::OnSkinManager(SkinManager& skins) {
    if (auto* heroes = skins.TryGetModule<HeroSkinModule>()) heroes->SkinChangedSignal.AddListener({this, &EquippedSkins::OnSkinChanged});
    // Reports the hero that was selected before the listener was added.
    OnSkinChanged();
}

void EquippedSkins::OnSkinChanged() {
    Engine::DataSheet* hero = Hero();
    // The module's signal can arrive while the same hero stays selected. Listeners are told only
    // about a different one.
    if (_hero == hero) return;
    _hero = hero;
    HeroChangedSignal.Dispatch();
}

static const Engine::Described<EquippedSkins> described;

}  // namespace Entities::Skins
