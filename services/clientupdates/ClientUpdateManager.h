#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/versions/Version.h"

namespace Orvo::Utils {
class AExternalLink;
}
namespace Orvo::View {
class WindowDefinition;
}

namespace Orvo::ClientUpdates {

// Which versions of the game may still be played. Remote data change it.
class ClientUpdateRule : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ClientUpdateRule>& type);

    Core::Version RequiredVersion;     // older ones can't be played any more
    Core::Version RecommendedVersion;  // for older ones there is a better one
};

struct ClientUpdateContext {
    bool IsRequired() const { return CurrentVersion < RequiredVersion; }
    const Core::Version& NewVersion() const { return IsRequired() ? RequiredVersion : RecommendedVersion; }

    Core::Version CurrentVersion, RequiredVersion, RecommendedVersion;
    Engine::Ref<Utils::AExternalLink> Store;
};

// Of a new version that the store brings while the game runs.
enum class UpdateState { None = 0, Downloading = 1, AwaitingInstall = 2 };

// Looks at each start whether this version is too old. The game goes on when the player has answered, and not at all with one that can't be
// played any more.
class ClientUpdateManager : public Loader::ALoadableServiceManager<ClientUpdateManager> {
public:
    static void Describe(Engine::TypeBuilder<ClientUpdateManager>& type);

    // A phone's host tells how far its store is, from 0 to 1.
    void SetDownload(UpdateState state, float progress = 0);
    UpdateState DownloadState() const { return _downloadState; }
    float UpdateProgress() const { return _updateProgress; }
    bool IsUpdateInProgress() const { return _downloadState != UpdateState::None; }
    Utils::SafeSignal<> DownloadChanged;
    // What has come. The store does it.
    void Install() const;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    Engine::Task<> ShowWindow(ClientUpdateContext context) const;

    Engine::Ref<ClientUpdateRule> _clientUpdateRules;
    Engine::Ref<Utils::AExternalLink> _storeLink;
    Engine::Ref<View::WindowDefinition> _popupWindow;
    UpdateState _downloadState = UpdateState::None;
    float _updateProgress = 0;
};

}  // namespace Orvo::ClientUpdates
