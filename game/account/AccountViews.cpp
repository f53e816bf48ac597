/*
 * Gives the game its player ID and runs the views, windows and buttons that concern the player's
 * identity and saved data. The ID travels through a string variable: the offline provider fills it
 * on creation, and the ID views read it when they are shown. Both deletion buttons share one task
 * in ADeletionButton, which asks, deletes, shows the result and quits the game on success. A
 * subclass contributes the deleting function through WhatDeletes.
 */
#include "game/account/AccountViews.h"

#include <random>

#include "engine/Application.h"
#include "engine/callbacks/Busy.h"
#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/saving/SavingManager.h"
#include "game/account/OrvoHalvikAuthenticationManager.h"
#include "game/startup/ViewExtensions.h"
#include "services/cloud/BaseCloudSaveManager.h"

namespace Entities::Authentication {

using Engine::Preferences;
using Engine::Task;
using Orvo::Core::AGame;
using Orvo::EngineGameServices::AuthenticationManager;

// IDs

std::string VariableUserIdProvider::GetOrvoUserID() const {
    if (_userIdVariable) return _userIdVariable->GetValue();
    Debug::LogError("User id variable missing", this);
    return "";
}

// Builds a random UUID of version 4 from four 32-bit numbers. The literal 4 is the version. c >>
// 18 leaves 14 bits, so 0x8000 | (c >> 18) lies between 8000 (c = 0) and bfff (c = 0xffffffff),
// which sets the variant bits to 10. The other digits are random.
std::string OfflineOrvoUserIDProvider::GenerateNewUserID() {
    std::random_device random;
    unsigned a = random(), b = random(), c = random(), d = random();
    return fmt::format("{:08x}-{:04x}-4{:03x}-{:04x}-{:04x}{:08x}", a, b >> 16, b & 0xfff, 0x8000 | (c >> 18), c & 0xffff, d);
}

void OfflineOrvoUserIDProvider::OnCreate() {
    constexpr const char* key = "OrvoUserID";
    AService::OnCreate();
    std::string id = Preferences::GetString(key);
    // True for an empty string as well as for one of nothing but whitespace. The new ID is saved
    // at once, so that the next start finds it instead of making up another.
    if (id.find_first_not_of(" \t\r\n") == id.npos) {
        id = GenerateNewUserID();
        Preferences::SetString(key, id);
        Preferences::Save();
    }
    // Also needed for an ID that was already stored, because GetOrvoUserID reads the variable and
    // not the preferences.
    if (_userIdVariable) _userIdVariable->SetValue(id);
}

void VariablePlayerIdController::OnShow() {
    AViewBehaviour::OnShow();
    // Reads the value once per showing; a change while the view is visible isn't noticed here.
    if (_view && _playerIdVariable) _view->SetId(_playerIdVariable->GetValue());
}

// Something that takes a while, and whose button can't be pressed meanwhile.
namespace {
// Shows the loading overlay for as long as the object lives. As a local of a coroutine it lasts
// across each co_await and ends on co_return or an exception alike.
class Overlay {
public:
    Overlay() : _menu(AGame::Service<Global::ViewExtensions>()) {
        if (_menu) _menu->ShowLoadingOverlay();
    }
    ~Overlay() {
        if (_menu) _menu->HideLoadingOverlay();
    }
    // The destructor of a copy would hide the overlay a second time.
    Overlay(const Overlay&) = delete;

private:
    Engine::Ref<Global::ViewExtensions> _menu;
};
}  // namespace

// Windows and buttons

void MigrationWindowController::OnCreate() {
    WindowController::OnCreate();
    if (_cancelButton) _cancelButton->Clicked.AddListener({this, &MigrationWindowController::OnCancelClicked});
    // A call through a pointer to a virtual method reaches the override, so
    // QuonMigrationWindowController needn't add a listener of its own.
    if (_loadSavedDataButton) _loadSavedDataButton->Clicked.AddListener({this, &MigrationWindowController::OnLoadSavedDataButtonClicked});
}

Task<> QuonMigrationWindowController::Load() {
    auto* manager = Engine::As<OrvoHalvikAuthenticationManager>(AGame::Service<AuthenticationManager>());
    // Further clicks during a running load do nothing.
    if (!manager || _isLoading) co_return;
    Engine::Busy loading(_isLoading);  // and no overlay: it would lie over the window in which he logs in
    if (!co_await manager->LoadPlatformPlayer()) Debug::LogError("Couldn't load old data", this);
}

void ADeletionButton::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_deleteButton) _deleteButton->Clicked.AddListener({this, &ADeletionButton::OnClicked});
}

void ADeletionButton::OnClicked() {
    // The task covers everything from the question to the closing of the result window, so a
    // second click in that time is ignored. A default-constructed Task must count as done, or the
    // first click would have no effect.
    if (!_deletion.IsDone()) return;
    // WhatDeletes is called while the button still exists. Its result is a plain function pointer,
    // and the coroutine keeps copies of all arguments, so AskAndDelete uses no member of the
    // button.
    _deletion = AskAndDelete(WhatDeletes(), _deleteConfirmationWindow, _confirmationWindowSetup, _successfullyDeletedConfirmationWindowSetup,
                             _errorConfirmationWindowSetup);
}

Task<> ADeletionButton::AskAndDelete(Deletion deletion, Window window, Setup question, Setup deleted, Setup notDeleted) {
    using Orvo::EngineGameServices::DisplayWindow;
    Orvo::View::WindowReturnData answer = co_await DisplayWindow(window.Get(), question.Get());
    const bool* isYes = answer.TryCastResult<bool>();
    // An answer that holds no bool counts as a no.
    if (!isYes || !*isYes) co_return;
    // C++ allows no co_await in a catch block, so the outcome leaves the try through this
    // variable. After an exception it is still false, which selects the notDeleted window.
    bool isDeleted = false;
    try {
        isDeleted = co_await deletion();
    } catch (const std::exception& error) {  // such as a full device, on which nobody can note that he leaves
        Debug::LogException(error);
    }
    co_await DisplayWindow(window.Get(), (isDeleted ? deleted : notDeleted).Get());
    // Comes after the result window, so that the player can read it first. After a failure the
    // game goes on.
    if (isDeleted) Engine::Application::Quit();
}

static Task<bool> DeleteAccount() {
    auto* manager = Engine::As<OrvoHalvikAuthenticationManager>(AGame::Service<AuthenticationManager>());
    if (!manager) co_return false;
    // Destroyed before the awaiting AskAndDelete resumes, so the overlay has been hidden again
    // when the result window opens.
    Overlay overlay;
    co_return co_await manager->DeleteAccountWithData();
}
ADeletionButton::Deletion AccountDeletionButton::WhatDeletes() const { return DeleteAccount; }

// What there is no more is no progress, and nothing that the cloud may hear of.
static Task<bool> DeleteLocalSave() {
    // But for what was paid for, which nobody else knows of yet.
    auto* ledger = AGame::Service<Orvo::Rewards::IGrantLedger>();
    // Exchange runs only if there is a ledger with something unknown. If it fails, the method ends
    // before anything is deleted, and the player sees the notDeleted window.
    if (ledger && !ledger->IsAllKnown() && !co_await ledger->Exchange()) co_return false;
    // An exception from here on skips the remaining steps and is caught in AskAndDelete.
    Orvo::Saving::SavingManager::Instance().DeleteSaves();
    if (auto* cloud = AGame::Service<Orvo::CloudSave::ICloudSaveData>()) cloud->InvalidateData();
    // The game keeps running until the player has closed the result window, and it still has the
    // old progress in memory. Nothing here resets the flag, as a successful deletion ends in Quit.
    Orvo::Saving::AJsonDocDataStorage::WritesNothing = true;
    co_return true;
}
ADeletionButton::Deletion LocalSaveDeletionButton::WhatDeletes() const { return DeleteLocalSave; }

void VariableUserIdProvider::Describe(Engine::TypeBuilder<VariableUserIdProvider>& type) {
    type.Field<&VariableUserIdProvider::_userIdVariable>();
}
void OfflineOrvoUserIDProvider::Describe(Engine::TypeBuilder<OfflineOrvoUserIDProvider>& type) {
    type.Field<&OfflineOrvoUserIDProvider::_userIdVariable>();
}
void VariablePlayerIdController::Describe(Engine::TypeBuilder<VariablePlayerIdController>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&VariablePlayerIdController::_view, &VariablePlayerIdController::_playerIdVariable>();
}
void MigrationWindowController::Describe(Engine::TypeBuilder<MigrationWindowController>& type) {
    type.Base<Orvo::View::WindowController<>>();
    type.Fields<&MigrationWindowController::_cancelButton, &MigrationWindowController::_loadSavedDataButton>();
}
void ADeletionButton::Describe(Engine::TypeBuilder<ADeletionButton>& type) {
    using Self = ADeletionButton;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_deleteConfirmationWindow, &Self::_confirmationWindowSetup, &Self::_successfullyDeletedConfirmationWindowSetup,
                &Self::_errorConfirmationWindowSetup, &Self::_deleteButton>();
}
// These subclasses add no fields; Base names the class that describes the inherited ones.
void UserNameView::Describe(Engine::TypeBuilder<UserNameView>& type) { type.Base<VariablePlayerIdController>(); }
void QuonMigrationWindowController::Describe(Engine::TypeBuilder<QuonMigrationWindowController>& type) { type.Base<MigrationWindowController>(); }
void AccountDeletionButton::Describe(Engine::TypeBuilder<AccountDeletionButton>& type) { type.Base<ADeletionButton>(); }
void LocalSaveDeletionButton::Describe(Engine::TypeBuilder<LocalSaveDeletionButton>& type) { type.Base<ADeletionButton>(); }
// The constructors of these objects run during static initialization, in the order written here.
// ADeletionButton is abstract and has no object; its two subclasses do.
static const Engine::Described<VariableUserIdProvider> variableProvider;
static const Engine::Described<OfflineOrvoUserIDProvider> offlineProvider;
static const Engine::Described<VariablePlayerIdController> playerIdController;
static const Engine::Described<UserNameView> userNameView;
static const Engine::Described<MigrationWindowController> migrationWindow;
static const Engine::Described<QuonMigrationWindowController> quonMigrationWindow;
static const Engine::Described<AccountDeletionButton> accountDeletion;
static const Engine::Described<LocalSaveDeletionButton> saveDeletion;

}  // namespace Entities::Authentication
