/*
 * Writes a version into a label when the component starts. OnCreate finds the label, then OnStart
 * chooses the version and passes it to SetVersion, which needs the label to be there already.
 */
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "framework/core/versions/GameVersion.h"

namespace Orvo::Core {

// Shows a version in a label. By default this is the version of the running game.
class GameVersionDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GameVersionDisplay>& type) {
        using Self = GameVersionDisplay;
        type.Fields<&Self::_versionText, &Self::_versionFormat, &Self::_useCurrentVersion, &Self::_version>();
    }
    void SetVersion(const Version& version) { _versionText->SetText(version.GetString(_versionFormat)); }

protected:
    void OnCreate() override {
        // A label that is already assigned takes precedence over the one on this component.
        if (!_versionText) _versionText = GetComponent<Engine::Text>();
    }
    void OnStart() override {
        // Without a running game, _version is used even if _useCurrentVersion is set. If the
        // chosen source has no version, a default Version is shown.
        AGame* game = _useCurrentVersion && AGame::HasInstance() ? AGame::Instance() : nullptr;
        const GameVersion* version = game ? game->GetGameVersion() : _version.Get();
        SetVersion(version ? version->GetVersion() : Version());
    }

private:
    Engine::Ref<Engine::Text> _versionText;
    VersionFormat _versionFormat{4, "v.", "0223"};
    bool _useCurrentVersion = true;
    Engine::Ref<GameVersion> _version;
};

}  // namespace Orvo::Core
