#include "engine/Application.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/saving/SavingManager.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/ConfirmationWindow.h"
#include "game/account/OrvoHalvikAuthenticationManager.h"
#include "game/startup/ViewExtensions.h"
#include "services/cloud/BaseCloudSaveManager.h"

namespace Entities::Authentication {

using Engine::Task;
using Orvo::Core::AGame;
using Orvo::EngineGameServices::AuthenticationManager;

// Asks the player to confirm, deletes the account or the save, shows the result, and ends the game if the deletion succeeded.
class ADeletionButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ADeletionButton>& type);

protected:
    // Deletes the account or the save. Returns false if that fails, and nullopt if the player cancels.
    using Deletion = Engine::Task<std::optional<bool>> (*)();
    void OnCreate() override;
    virtual Deletion WhatDeletes() const = 0;

private:
    using Window = Engine::Ref<Orvo::View::WindowDefinition>;
    using Setup = Engine::Ref<Orvo::View::ConfirmationWindowSetup>;
    void OnClicked();
    // Asks the player to confirm, runs the deletion and shows its result. Static, because the button may be destroyed while the deletion is running.
    static Engine::Task<> AskAndDelete(Deletion deletion, Window window, Setup question, Setup deleted, Setup notDeleted);

    Window _deleteConfirmationWindow;
    Setup _confirmationWindowSetup, _successfullyDeletedConfirmationWindowSetup, _errorConfirmationWindowSetup;
    Engine::Ref<Engine::Button> _deleteButton;
    Engine::Task<> _deletion;
};

class AccountDeletionButton : public ADeletionButton {
protected:
    Deletion WhatDeletes() const override;
};
class LocalSaveDeletionButton : public ADeletionButton {
protected:
    Deletion WhatDeletes() const override;
};

// Shows the loading overlay while an instance exists, so that the button can't be pressed again.
namespace {
class Overlay {
public:
    Overlay() : _menu(AGame::Service<Global::ViewExtensions>()) {
        if (_menu) _menu->ShowLoadingOverlay();
    }
    ~Overlay() {
        if (_menu) _menu->HideLoadingOverlay();
    }
    Overlay(const Overlay&) = delete;

private:
    Engine::Ref<Global::ViewExtensions> _menu;
};
}  // namespace

void ADeletionButton::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_deleteButton) _deleteButton->Clicked.AddListener({this, &ADeletionButton::OnClicked});
}

void ADeletionButton::OnClicked() {
    if (!_deletion.IsDone()) return;
    _deletion = AskAndDelete(WhatDeletes(), _deleteConfirmationWindow, _confirmationWindowSetup, _successfullyDeletedConfirmationWindowSetup,
                             _errorConfirmationWindowSetup);
}

Task<> ADeletionButton::AskAndDelete(Deletion deletion, Window window, Setup question, Setup deleted, Setup notDeleted) {
    using Orvo::EngineGameServices::DisplayWindow;
    Orvo::View::WindowReturnData answer = co_await DisplayWindow(window.Get(), question.Get());
    const bool* isYes = answer.TryCastResult<bool>();
    if (!isYes || !*isYes) co_return;
    std::optional<bool> isDeleted = false;
    try {
        isDeleted = co_await deletion();
    } catch (const std::exception& error) {  // for example, if the device is full and the request can't be stored
        Debug::LogException(error);
    }
    if (!isDeleted) co_return;
    co_await DisplayWindow(window.Get(), (*isDeleted ? deleted : notDeleted).Get());
    if (*isDeleted) Engine::Application::Quit();
}

static Task<std::optional<bool>> DeleteAccount() {
    auto* manager = Engine::As<OrvoHalvikAuthenticationManager>(AGame::Service<AuthenticationManager>());
    if (!manager) co_return false;
    std::optional<std::string> password = co_await manager->AskPassword();
    if (!password) co_return std::nullopt;
    Overlay overlay;
    co_return co_await manager->DeleteAccountWithData(std::move(*password));
}
ADeletionButton::Deletion AccountDeletionButton::WhatDeletes() const { return DeleteAccount; }

// Deletes the save on this device, and prevents the current progress from being stored or sent to the cloud again.
static Task<std::optional<bool>> DeleteLocalSave() {
    // Sends unsent purchases to the server before the save is deleted, because no other place stores them. If that fails, the save isn't deleted.
    auto* ledger = AGame::Service<Orvo::Rewards::IGrantLedger>();
    if (ledger && !ledger->IsAllKnown() && !co_await ledger->Exchange()) co_return false;
    Orvo::Saving::SavingManager::Instance().DeleteSaves();
    if (auto* cloud = AGame::Service<Orvo::CloudSave::ICloudSaveData>()) cloud->InvalidateData();
    Orvo::Saving::AJsonDocDataStorage::WritesNothing = true;
    co_return true;
}
ADeletionButton::Deletion LocalSaveDeletionButton::WhatDeletes() const { return DeleteLocalSave; }

void ADeletionButton::Describe(Engine::TypeBuilder<ADeletionButton>& type) {
    using Self = ADeletionButton;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_deleteConfirmationWindow, &Self::_confirmationWindowSetup, &Self::_successfullyDeletedConfirmationWindowSetup,
                &Self::_errorConfirmationWindowSetup, &Self::_deleteButton>();
}
static const Engine::Described<AccountDeletionButton, LocalSaveDeletionButton> described;

}  // namespace Entities::Authentication
