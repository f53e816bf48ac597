/*
 * Checks the game's version while loading and asks the player to update if it is too old. A
 * required update keeps LoadRoutine from finishing, whereas a recommended one shows its window
 * once and then lets loading go on. Without a player no window is shown. Apart from this,
 * SetDownload keeps the state of a download and tells listeners about it, and Install opens the
 * store link once the download is ready.
 */
#include "services/clientupdates/ClientUpdateManager.h"

#include "engine/Application.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/AExternalLink.h"
#include "framework/core/text/Debug.h"
#include "framework/core/versions/GameVersion.h"

namespace Orvo::ClientUpdates {

using Core::AGame;

Engine::Task<> ClientUpdateManager::LoadRoutine(Loader::ProgressCallback) {
    const Core::GameVersion* version = AGame::Instance()->GetGameVersion();
    if (!version) co_return;
    const ClientUpdateRule& rule = *_clientUpdateRules;
    ClientUpdateContext context{version->GetVersion(), rule.RequiredVersion, rule.RecommendedVersion, _storeLink};
    if (context.IsRequired()) Debug::LogWarning("[Client Version Update] Required: " + rule.RequiredVersion.ToBaseString());
    // Nobody could answer the window here, so loading fails with an error instead of staying in
    // the loop below.
    if (context.IsRequired() && !Engine::Application::HasPlayer) {
        throw std::runtime_error(fmt::format("Version {} is too old. The oldest supported version is {}", context.CurrentVersion.ToBaseString(),
                                             rule.RequiredVersion.ToBaseString()));
    }
    // Opens the window again if it is closed, for example because all windows are closed.
    while (context.IsRequired()) {
        co_await ShowWindow(context);
        // ShowWindow returns at once if no window could be opened. Without this wait the loop
        // would then spin and block the game.
        co_await Engine::NextFrame();
    }
    // A version equal to the recommended one needs no window.
    if (context.CurrentVersion >= context.RecommendedVersion || !Engine::Application::HasPlayer) co_return;
    Debug::LogWarning("[Client Version Update] Recommended: " + rule.RecommendedVersion.ToBaseString());
    try {
        co_await ShowWindow(context);
    } catch (const std::exception& error) {  // an optional update must not prevent playing
        Debug::LogWarning(fmt::format("[Client Version Update] The window can't be shown: {}", error.what()));
    }
}

// Takes a copy, because the window receives the context by move and the loop in LoadRoutine needs
// its own again for the next round.
Engine::Task<> ClientUpdateManager::ShowWindow(ClientUpdateContext context) const {
    auto* window = AGame::The<View::WindowManager>().OpenWindowOnRoot(_popupWindow.Get(), std::move(context));
    if (window) co_await window->WaitForClosed();
}

void ClientUpdateManager::SetDownload(UpdateState state, float progress) {
    _downloadState = state;
    // A finished download counts as 1 whatever was passed. Otherwise the value is kept from 0 to
    // 1: 1.2 becomes 1, and -0.5 or NaN becomes 0.
    _updateProgress = state == UpdateState::AwaitingInstall ? 1 : progress > 0 ? std::min(progress, 1.0f) : 0;
    DownloadChanged.Dispatch();
}

void ClientUpdateManager::Install() const {
    if (_downloadState == UpdateState::AwaitingInstall) _storeLink->Open();
}

void ClientUpdateRule::Describe(Engine::TypeBuilder<ClientUpdateRule>& type) {
    type.Fields<&ClientUpdateRule::RequiredVersion, &ClientUpdateRule::RecommendedVersion>();
    // The saved names differ from those of the members, so renaming a member must leave these
    // strings as they are.
    type.Saved("RequiredVer", &ClientUpdateRule::RequiredVersion);
    type.Saved("RecommendVer", &ClientUpdateRule::RecommendedVersion);
}
void ClientUpdateManager::Describe(Engine::TypeBuilder<ClientUpdateManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&ClientUpdateManager::_clientUpdateRules>().Needed();
    type.Field<&ClientUpdateManager::_storeLink>().Needed();
    type.Field<&ClientUpdateManager::_popupWindow>().Needed();
}

}  // namespace Orvo::ClientUpdates
