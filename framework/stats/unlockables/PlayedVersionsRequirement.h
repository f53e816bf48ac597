#pragma once

#include "framework/core/versions/Version.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Entities::Global {

using Orvo::Core::Version;

// The versions of the game that have ever booted on this save, in the order in which they first did.
class PersistentVersionListVariable : public Orvo::Saving::APersistentListVariable<Version> {
public:
    // False when it is there already.
    bool TryRegisterPlayedVersion(const Version& version);
    // Parts after the last one named don't count.
    bool HasPlayedVersion(const Version& version, Version::Category precision = Version::Category::Build);
};

// What the game root tells of them.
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

// All or any of some versions have been played. It tells of no change: a version counts from the end of its first boot.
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
