#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/versions/Version.h"

namespace Orvo::Core {

// The version of the game, as set by designers.
class GameVersion : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<GameVersion>& type);
    const Version& GetVersion() const { return _version; }
    void SetVersion(const Version& version) { _version = version; }

private:
    Version _version;
};

}  // namespace Orvo::Core
