#include "game/account/MigrationWindows.h"

#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/account/OrvoHalvikAuthenticationManager.h"

namespace Entities::Authentication {

using Engine::Task;
using Orvo::Core::AGame;
using Orvo::EngineGameServices::AuthenticationManager;

void MigrationWindowController::OnCreate() {
    WindowController::OnCreate();
    if (_cancelButton) _cancelButton->Clicked.AddListener({this, [this] { CloseWindow(); }});
    if (_loadSavedDataButton) _loadSavedDataButton->Clicked.AddListener({this, &MigrationWindowController::OnLoadSavedDataButtonClicked});
}

Task<> QuonMigrationWindowController::Load() {
    auto* manager = Engine::As<OrvoHalvikAuthenticationManager>(AGame::Service<AuthenticationManager>());
    if (!manager || _isLoading) co_return;
    Engine::Busy loading(_isLoading);  // no loading overlay, because it would cover the login window
    if (!co_await manager->LoadPlatformPlayer()) Debug::LogError("Couldn't load old data", this);
}

void MigrationWindowController::Describe(Engine::TypeBuilder<MigrationWindowController>& type) {
    type.Base<Orvo::View::WindowController<>>();
    type.Fields<&MigrationWindowController::_cancelButton, &MigrationWindowController::_loadSavedDataButton>();
}
static const Engine::Described<MigrationWindowController> migrationWindow;
static const Engine::Described<QuonMigrationWindowController> quonMigrationWindow;

}  // namespace Entities::Authentication
