#pragma once

#include "framework/core/versions/Version.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Entities::Global {

using Orvo::Core::Version;

// All versions of the game that were started with this save, in the order of their first start.
class PersistentVersionListVariable : public Orvo::Saving::APersistentListVariable<Version> {
public:
    // Returns false if the version is already in the list.
    bool TryRegisterPlayedVersion(const Version& version);
    // Compares the versions only up to the given part.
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

// Met if all of the listed versions were played, or any of them. Doesn't notify of changes, because a version is added only at the end of its first
// start.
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
