/*
 * Keeps kills and claimed tiers per enemy, found by its SaveID, and a separate list of the seen
 * enemies. New kills, claims and sightings mark the changed node as dirty, which is either an
 * entry or the root.
 */
#include "game/meta/bestiary/BestiarySaveData.h"

#include "engine/types/Type.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Bestiary {

using Orvo::Saving::DirtyFlag;

void BestiaryEntry::AddKills(int kills) {
    // With _kills at INT_MAX - 3, adding 10 adds only 3. The room is found by subtraction, because
    // _kills + kills could overflow.
    _kills += std::min(kills, INT_MAX - _kills);
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void BestiaryEntry::SetClaimedTiers(int tiers) {
    _claimedTiers = tiers;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void BestiaryData::WriteDefaults() {
    _entries.clear();
    _seenEnemies.clear();
}

BestiaryEntry& BestiaryData::GetEntry(const EnemyDefinition& enemy) {
    auto& entry = _entries[enemy.SaveID()];
    // A new enemy gets an entry with zeros, even if the caller only reads. New entries must be
    // registered here, as Initialize only registers those that exist by then.
    if (!entry) {
        entry = std::make_shared<BestiaryEntry>();
        RegisterNode(entry.get());
    }
    return *entry;
}

bool BestiaryData::EnemySeen(const EnemyDefinition& enemy) const { return Engine::Holds(_seenEnemies, &enemy); }

bool BestiaryData::MarkEnemyAsSeen(EnemyDefinition& enemy) {
    if (EnemySeen(enemy)) return false;
    _seenEnemies.emplace_back(&enemy);
    SetDirty(DirtyFlag::OnEndOfFrame);
    return true;
}

void BestiaryData::ClearKills() {
    _entries.clear();
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void BestiaryData::ClearSeenEnemies() {
    _seenEnemies.clear();
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void BestiaryEntry::Describe(Engine::TypeBuilder<BestiaryEntry>& type) {
    type.Saved("k", &BestiaryEntry::_kills).AtLeast(0);
    type.Saved("c", &BestiaryEntry::_claimedTiers).AtLeast(0);
}
void BestiaryData::Describe(Engine::TypeBuilder<BestiaryData>& type) { type.Saved<&BestiaryData::_entries, &BestiaryData::_seenEnemies>(); }
static const Engine::Described<BestiaryDataVariable> described;

}  // namespace Entities::Bestiary
