#pragma once

#include "engine/ui/Text.h"
#include "framework/core/versions/GameVersion.h"

namespace Orvo::Core {

// Shows a version in a label. By default this is the version of the running game.
class GameVersionDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GameVersionDisplay>& type);
    void SetVersion(const Version& version);

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    Engine::Ref<Engine::Text> _versionText;
    VersionFormat _versionFormat{4, "v.", "0223"};
    bool _useCurrentVersion = true;
    Engine::Ref<GameVersion> _version;
};

}  // namespace Orvo::Core
