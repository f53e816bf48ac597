#include "engine/Application.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/saving/SavingManager.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/ConfirmationWindow.h"
#include "game/account/OrvoHalvikAuthenticationManager.h"
#include "game/common/ViewExtensions.h"
#include "services/cloud/SyncCloudSaveManager.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Entities::Authentication {

using Engine::Task;
using Orvo::Core::AGame;
using Orvo::EngineGameServices::AuthenticationManager;

// Asks the player to confirm, deletes the account or the save, shows the result, and ends the game if the deletion succeeded.
class ADeletionButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ADeletionButton>& type) {
        using Self = ADeletionButton;
        type.Base<AViewBehaviour>();
        type.Fields<&Self::_deleteConfirmationWindow, &Self::_confirmationWindowSetup, &Self::_successfullyDeletedConfirmationWindowSetup,
                    &Self::_errorConfirmationWindowSetup, &Self::_deleteButton>();
    }

protected:
    using Window = Engine::Ref<Orvo::View::WindowDefinition>;
    using Setup = Engine::Ref<Orvo::View::ConfirmationWindowSetup>;
    // Deletes the account or the save. Returns false if that fails, and nullopt if the player cancels.
    using Deletion = std::function<Engine::Task<std::optional<bool>>()>;
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_deleteButton) _deleteButton->Clicked.AddListener({this, &ADeletionButton::OnClicked});
    }
    virtual Deletion GetDeletion() const = 0;
    virtual Window QuestionWindow() const { return _deleteConfirmationWindow; }

private:
    void OnClicked() {
        if (!_deletion.IsDone()) return;
        _deletion = AskAndDelete(GetDeletion(), QuestionWindow(), _confirmationWindowSetup, _deleteConfirmationWindow,
                                 _successfullyDeletedConfirmationWindowSetup, _errorConfirmationWindowSetup);
    }
    // Asks the player to confirm, runs the deletion and shows its result. Static, because the button may be destroyed while the deletion is running.
    static Engine::Task<> AskAndDelete(Deletion deletion, Window questionWindow, Setup question, Window window, Setup deleted, Setup notDeleted) {
        using Orvo::EngineGameServices::DisplayWindow;
        Orvo::View::WindowReturnData answer = co_await DisplayWindow(questionWindow.Get(), question.Get());
        const bool* isConfirmed = answer.TryCastResult<bool>();
        if (!isConfirmed || !*isConfirmed) co_return;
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

    Window _deleteConfirmationWindow;
    Setup _confirmationWindowSetup, _successfullyDeletedConfirmationWindowSetup, _errorConfirmationWindowSetup;
    Engine::Ref<Engine::Button> _deleteButton;
    Engine::Task<> _deletion;
};

namespace {
// Shows the loading overlay while an instance exists, so that the button can't be pressed again.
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

static Task<std::optional<bool>> DeleteAccount() {
    auto* manager = Engine::As<OrvoHalvikAuthenticationManager>(AGame::Service<AuthenticationManager>());
    if (!manager) co_return false;
    std::optional<std::string> password = co_await manager->AskPassword();
    if (!password) co_return std::nullopt;
    Overlay overlay;
    co_return co_await manager->DeleteAccountWithData(std::move(*password));
}

class AccountDeletionButton : public ADeletionButton {
public:
    static void Describe(Engine::TypeBuilder<AccountDeletionButton>& type) {
        type.Base<ADeletionButton>();
        type.Fields<&AccountDeletionButton::_subscription, &AccountDeletionButton::_subscriberWindow>();
    }

protected:
    Deletion GetDeletion() const override { return DeleteAccount; }
    Window QuestionWindow() const override {
        auto* purchasing = AGame::Service<Orvo::Purchasing::IPurchasingManager>();
        auto status = purchasing ? purchasing->GetSubscriptionStatus(_subscription.ID()) : std::nullopt;
        return status && status->WillRenew() && _subscriberWindow ? _subscriberWindow : ADeletionButton::QuestionWindow();
    }

private:
    Orvo::Purchasing::ProductID _subscription;
    Window _subscriberWindow;  // replaces the question's window while the subscription is running, because the deletion doesn't end it
};

// Sends everything to the cloud, deletes the save on this device, and prevents the current progress from being stored or sent again.
static Task<std::optional<bool>> DeleteLocalSave(Engine::Ref<Orvo::View::ConfirmationWindowSetup> unsentQuestion) {
    auto cloud = [] { return Engine::As<Orvo::CloudSave::SyncCloudSaveManager>(AGame::Service<Orvo::CloudSave::ICloudSaveData>()); };
    bool isSent = false;
    if (Overlay overlay; cloud()) isSent = (co_await cloud()->SyncDataWithServer()).Sucessfull;
    // If another device has sent a newer save, the game continues with it, or asks the player which one to keep.
    if (!cloud() || (!isSent && cloud()->MayBeReplaced())) co_return std::nullopt;
    // Purchases that the account hasn't recorded are stored nowhere else.
    auto* ledger = AGame::Service<Orvo::Rewards::IGrantLedger>();
    if (ledger && !ledger->IsAllKnown()) co_return false;
    auto* manager = Engine::As<OrvoHalvikAuthenticationManager>(AGame::Service<AuthenticationManager>());
    if (!isSent && manager && !co_await manager->MayLoseUnsentProgress(unsentQuestion.Get())) co_return std::nullopt;
    Orvo::Saving::SavingManager::Instance().DeleteSaves();
    if (cloud()) cloud()->InvalidateData();
    Orvo::Saving::AJsonDocDataStorage::WritesNothing = true;
    co_return true;
}

class LocalSaveDeletionButton : public ADeletionButton {
public:
    static void Describe(Engine::TypeBuilder<LocalSaveDeletionButton>& type) {
        type.Base<ADeletionButton>();
        type.Field<&LocalSaveDeletionButton::_unsentQuestion>().Placeholders({"TIME"});
    }

protected:
    Deletion GetDeletion() const override {
        return [question = _unsentQuestion] { return DeleteLocalSave(question); };
    }

private:
    Setup _unsentQuestion;  // asked if the progress couldn't be sent before the deletion
};

}  // namespace Entities::Authentication
