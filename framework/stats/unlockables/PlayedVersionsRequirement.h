#pragma once

#include "framework/core/versions/Version.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Entities::Global {

using Orvo::Core::Version;

// All versions of the game that were started with this save, in the order of their first start.
class PersistentVersionListVariable : public Orvo::Saving::APersistentListVariable<Version> {
public:
    // Adds the version to the list. Returns false if the list already contains it.
    bool TryRegisterPlayedVersion(const Version& version);
    // Returns whether the version is in the list. `precision` is the last part of the version number that is compared. With Minor, 1.2.3 equals
    // 1.2.0.
    bool HasPlayedVersion(const Version& version, Version::Category precision = Version::Category::Build);
};

// Provides the played versions. Implemented by the root object of the game.
class IPlayedVersions {
public:
    virtual ~IPlayedVersions() = default;
    virtual bool HasPlayedVersion(const Version& version, Version::Category precision) = 0;
};

struct VersionMatchEntry {
    static void Describe(Engine::TypeBuilder<VersionMatchEntry>& type);
    Version GetVersion() const { return {Major, Minor, Patch, Build}; }

    Version::Category Precision = Version::Category::Major;
    std::int32_t Major = 0;
    std::int32_t Minor = 0;
    std::int32_t Patch = 0;
    std::int32_t Build = 0;
};

// Met if the player has started the game in certain versions: in all listed ones if _matchType is All, or in at least one if it is Any. Doesn't
// notify of changes, because a version is added only at the end of its first start.
class PlayedVersionsRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<PlayedVersionsRequirement>& type);

protected:
    bool GetValue() const override;

private:
    Orvo::Unlockables::ListConditionMatchType _matchType = Orvo::Unlockables::ListConditionMatchType::All;
    std::vector<VersionMatchEntry> _versions;
};

}  // namespace Entities::Global
