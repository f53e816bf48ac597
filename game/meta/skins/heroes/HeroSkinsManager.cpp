/*
 * Carries hero ownership and equipment over from an older save container when the game loads.
 * LoadRoutine finds the hero module and passes a filled container to Migrate, which copies the
 * state and then empties the container. The emptied container makes the next load skip the
 * migration.
 */
#include "game/meta/skins/heroes/HeroSkinsManager.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "game/meta/equipment/EquipmentSetsManager.h"

namespace Entities::Skins {

using Orvo::Core::AGame;

Engine::Task<> HeroSkinsManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    auto* skins = AGame::Service<SkinManager>();
    auto* heroes = skins ? skins->TryGetModule<HeroSkinModule>() : nullptr;
    // Without the hero module the old data stays untouched, so a later load can still migrate it.
    if (!heroes) Debug::LogError("[HeroSkinsManager] HeroSkinModule not found in SkinManager!", this);
    else if (HeroSkinsSaveData& old = *_saveVariable->GetValue(); !old.IsEmpty()) Migrate(old, *heroes);
    co_return;
}

void HeroSkinsManager::Migrate(HeroSkinsSaveData& old, HeroSkinModule& heroes) const {
    for (HeroDefinition* hero : heroes.AvailableTypedSkins()) {
        // For a hero without an old record, operator[] inserts a locked entry, so the hero is
        // skipped. WriteDefaults removes such entries below.
        if (!old.Heroes[hero->SaveID()].IsUnlocked || hero->IsUnlocked()) continue;
        hero->SetUnlocked(true);
        hero->SetNew(false);
    }
    for (const auto& set : Equipment::EquipmentSetDefinitionsTranslator::Instance()->GetDefinitions()) {
        auto equippedHero = old.EquippedHeroes.find(set->SaveID());
        // A set without a stored hero keeps the hero it has now.
        if (equippedHero != old.EquippedHeroes.end() && equippedHero->second)
            heroes.SetHeroForSet(*set, Engine::As<HeroDefinition>(equippedHero->second.Get()));
    }
    // Both loops read from old, so it may be cleared only after them.
    old.WriteDefaults();
    old.SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

void HeroSaveData::Describe(Engine::TypeBuilder<HeroSaveData>& type) { type.Saved("unlck", &HeroSaveData::IsUnlocked); }
void HeroSkinsSaveData::Describe(Engine::TypeBuilder<HeroSkinsSaveData>& type) {
    type.Saved("Heroes", &HeroSkinsSaveData::Heroes);
    type.Saved("EquippedHeroes", &HeroSkinsSaveData::EquippedHeroes);
}
void HeroSkinsManager::Describe(Engine::TypeBuilder<HeroSkinsManager>& type) {
    type.Base<ABaseServiceManager>().Field("save", &HeroSkinsManager::_saveVariable).Needed();
}
static const Engine::Described<HeroSkinsSaveVariable> described;

}  // namespace Entities::Skins
