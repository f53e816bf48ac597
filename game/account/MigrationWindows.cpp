#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/WindowController.h"
#include "game/account/OrvoHalvikAuthenticationManager.h"

namespace Entities::Authentication {

using Engine::Task;
using Orvo::Core::AGame;
using Orvo::EngineGameServices::AuthenticationManager;

// Asks players who have played before whether they want to load their earlier progress. Warns players whose current account isn't linked, because
// nobody could reach it again.
class MigrationWindowController : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<MigrationWindowController>& type) {
        type.Base<Orvo::View::WindowController<>>();
        type.Fields<&MigrationWindowController::_cancelButton, &MigrationWindowController::_loadSavedDataButton,
                    &MigrationWindowController::_isLinkedToggle>();
    }

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        if (_cancelButton) _cancelButton->Clicked.AddListener({this, [this] { CloseWindow(); }});
        if (_loadSavedDataButton) _loadSavedDataButton->Clicked.AddListener({this, &MigrationWindowController::OnLoadSavedDataButtonClicked});
    }
    void OnWindowOpening() override {
        auto* manager = AGame::Service<AuthenticationManager>();
        if (manager) ListenWhileOpen(manager->OnPlatformAccountLinkedEvent, {this, &MigrationWindowController::OnAccountLinked});
        ShowWhetherLinked();
    }
    virtual void OnLoadSavedDataButtonClicked() {}

private:
    void OnAccountLinked(Orvo::EngineGameServices::AAuthAdapter&) { ShowWhetherLinked(); }
    void ShowWhetherLinked() {
        auto* manager = AGame::Service<AuthenticationManager>();
        Orvo::View::SetToggle(_isLinkedToggle, manager && manager->IsLinkedToAnyPlatform());
    }

    Orvo::View::ToggleRef _isLinkedToggle;
    Engine::Ref<Engine::Button> _cancelButton, _loadSavedDataButton;
};

// Switches to the account that the player has linked to a platform, which restores its progress.
class QuonMigrationWindowController : public MigrationWindowController {
protected:
    void OnLoadSavedDataButtonClicked() override { Load(); }

private:
    Engine::Task<> Load() {
        auto* manager = Engine::As<OrvoHalvikAuthenticationManager>(AGame::Service<AuthenticationManager>());
        if (!manager || _isLoading) co_return;
        Engine::Busy loading(_isLoading);  // prevents a second login; a loading overlay would do the same, but it would cover the login window
        if (!co_await manager->LoadPlatformPlayer()) Debug::LogError("Couldn't load old data", this);
    }
    bool _isLoading = false;
};

static const Engine::Described<QuonMigrationWindowController> described;

}  // namespace Entities::Authentication
