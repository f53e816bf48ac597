#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/versions/Version.h"
#include "framework/ui/window/WindowManager.h"
#include "services/remotedata/RemoteDataManager.h"

namespace Orvo::ClientUpdates {

// Defines which versions of the game may still be played. Remote data can change it.
class ClientUpdateRule : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ClientUpdateRule>& type);

    Core::Version RequiredVersion;     // older versions can't be played
    Core::Version RecommendedVersion;  // older versions suggest an update
};

struct ClientUpdateContext {
    bool IsRequired() const { return CurrentVersion < RequiredVersion; }
    const Core::Version& NewVersion() const { return IsRequired() ? RequiredVersion : RecommendedVersion; }

    Core::Version CurrentVersion, RequiredVersion, RecommendedVersion;
    Engine::Ref<Utils::AExternalLink> Store;
};

// The progress of an update that the store downloads while the game runs.
enum class UpdateState { None = 0, Downloading = 1, AwaitingInstall = 2 };

// Checks at each start whether this version is too old. A recommended update can be declined. A required one blocks the game.
class ClientUpdateManager : public Loader::ALoadableServiceManager<ClientUpdateManager, View::WindowManager, RemoteData::RemoteDataManager> {
public:
    static void Describe(Engine::TypeBuilder<ClientUpdateManager>& type);

    // Sets the progress of a download by the store, from 0 to 1. Called by the program that runs the game on a phone.
    void SetDownload(UpdateState state, float progress = 0);
    UpdateState DownloadState() const { return _downloadState; }
    float UpdateProgress() const { return _updateProgress; }
    bool IsUpdateInProgress() const { return _downloadState != UpdateState::None; }
    Utils::SafeSignal<> DownloadChanged;
    // Installs the downloaded update by opening the store.
    void Install() const;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;

private:
    Engine::Task<> ShowWindow(ClientUpdateContext context) const;

    Engine::Ref<ClientUpdateRule> _clientUpdateRules;
    Engine::Ref<Utils::AExternalLink> _storeLink;
    Engine::Ref<View::WindowDefinition> _popupWindow;
    UpdateState _downloadState = UpdateState::None;
    float _updateProgress = 0;
};

}  // namespace Orvo::ClientUpdates
