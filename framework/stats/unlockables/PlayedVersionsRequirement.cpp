/*
 * Records played versions without duplicates and checks for them in a requirement. The requirement
 * asks the game instance about each version entry at the precision of that entry, and its match
 * type combines the answers. ABoolRequirement then applies its activation rule, which can invert
 * the result.
 */
#include "framework/stats/unlockables/PlayedVersionsRequirement.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Entities::Global {

bool PersistentVersionListVariable::TryRegisterPlayedVersion(const Version& version) {
    if (HasPlayedVersion(version)) return false;
    GetValue()->List.push_back(version);
    // The list was changed in place through GetValue, so the variable must be marked as changed
    // explicitly.
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    return true;
}

bool PersistentVersionListVariable::HasPlayedVersion(const Version& version, Version::Category precision) {
    // The precision decides which versions count as the same, since a comparison result of 0 is a
    // match.
    return std::ranges::any_of(GetValue()->List, [&](const Version& played) { return played.CompareTo(version, precision) == 0; });
}

bool PlayedVersionsRequirement::GetValue() const {
    using Orvo::Core::AGame;
    auto* game = AGame::HasInstance() ? Engine::As<IPlayedVersions>(AGame::Instance()) : nullptr;  // null during a restart of the game
    // Without a game instance, no entry counts as played, and the match type still decides the
    // result.
    auto wasPlayed = [&](const VersionMatchEntry& entry) { return game && game->HasPlayedVersion(entry.GetVersion(), entry.Precision); };
    return Orvo::Conditions::Matches(_matchType, _versions, wasPlayed);
}

void VersionMatchEntry::Describe(Engine::TypeBuilder<VersionMatchEntry>& type) {
    using Self = VersionMatchEntry;
    type.Both("_Precision", &Self::Precision);
    type.Both("_Major", &Self::Major);
    type.Both("_Minor", &Self::Minor);
    type.Both("_Patch", &Self::Patch);
    type.Both("_Build", &Self::Build);
}

void PlayedVersionsRequirement::Describe(Engine::TypeBuilder<PlayedVersionsRequirement>& type) {
    type.Name("Entities.Global.Scripts.PlayedVersionsRequirement").SaveName("PlayedVersCond").Base<ABoolRequirement>();
    type.Both("_MatchType", &PlayedVersionsRequirement::_matchType);
    type.Both("_Versions", &PlayedVersionsRequirement::_versions);
}
static const Engine::Described<PersistentVersionListVariable> described;

}  // namespace Entities::Global
