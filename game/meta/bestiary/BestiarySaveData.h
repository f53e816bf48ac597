#pragma once

#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "game/level/fight/Fwd.h"

// The enemies in the player's save.
namespace Entities::Bestiary {

using Level::EnemyDefinition;

class BestiaryEntry : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<BestiaryEntry>& type);
    int Kills() const { return _kills; }
    void AddKills(int kills);  // stops at the largest int
    // Returns the number of claimed tiers, which is also the index of the next one.
    int ClaimedTiers() const { return _claimedTiers; }
    void SetClaimedTiers(int tiers);

private:
    int _kills = 0;
    int _claimedTiers = 0;
};

class BestiaryData : public Orvo::Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<BestiaryData>& type);
    void Initialize() override { RegisterNodes(_entries); }
    void WriteDefaults() override;

    BestiaryEntry& GetEntry(const EnemyDefinition& enemy);
    bool EnemySeen(const EnemyDefinition& enemy) const;
    // Marks the enemy as seen. Returns false if it was already marked.
    bool MarkEnemyAsSeen(EnemyDefinition& enemy);
    void ClearKills();  // also forgets the claimed tiers
    void ClearSeenEnemies();

private:
    std::map<std::string, std::shared_ptr<BestiaryEntry>> _entries;
    std::vector<Engine::Ref<EnemyDefinition>> _seenEnemies;  // in the order of their first appearance
};

class BestiaryDataVariable : public Orvo::Saving::NotifiesWhenReplaced<Orvo::Saving::APersistentTreeVariable<BestiaryData>> {};

}  // namespace Entities::Bestiary
