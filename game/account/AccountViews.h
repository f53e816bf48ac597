#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/game/IOrvoUserIDProvider.h"
#include "framework/saving/variables/AVariable.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/ConfirmationWindow.h"
#include "framework/ui/window/WindowController.h"
#include "game/startup/UserIdView.h"

namespace Entities::Authentication {

using StringVariable = Orvo::DataStructures::AVariable<std::string>;

// By which ID the rest of the game knows the player: that in a variable, which the account writes.
class VariableUserIdProvider : public Orvo::Core::AService<Orvo::UserIdentification::IOrvoUserIDProvider>,
                               public Orvo::UserIdentification::IOrvoUserIDProvider {
public:
    static void Describe(Engine::TypeBuilder<VariableUserIdProvider>& type);
    std::string GetOrvoUserID() const override;

private:
    Engine::Ref<StringVariable> _userIdVariable;
};

// For a game without accounts: one that this device makes up once.
class OfflineOrvoUserIDProvider : public Orvo::Core::AService<Orvo::UserIdentification::IOrvoUserIDProvider>,
                                  public Orvo::UserIdentification::IOrvoUserIDProvider {
public:
    static void Describe(Engine::TypeBuilder<OfflineOrvoUserIDProvider>& type);
    static std::string GenerateNewUserID();
    std::string GetOrvoUserID() const override { return _userIdVariable ? _userIdVariable->GetValue() : ""; }

protected:
    void OnCreate() override;

private:
    Engine::Ref<StringVariable> _userIdVariable;
};

// Shows there what a variable holds: the player's ID, or his name.
class VariablePlayerIdController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<VariablePlayerIdController>& type);

protected:
    void OnShow() override;

private:
    Engine::Ref<UserIdView> _view;
    Engine::Ref<StringVariable> _playerIdVariable;
};
class UserNameView : public VariablePlayerIdController {
public:
    static void Describe(Engine::TypeBuilder<UserNameView>& type);
};

class MigrationWindowController : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<MigrationWindowController>& type);

protected:
    void OnCreate() override;
    virtual void OnLoadSavedDataButtonClicked() {}

private:
    void OnCancelClicked() { CloseWindow(); }
    Engine::Ref<Engine::Button> _cancelButton, _loadSavedDataButton;
};

// Looks for what the player had when he was known by a platform alone.
class QuonMigrationWindowController : public MigrationWindowController {
public:
    static void Describe(Engine::TypeBuilder<QuonMigrationWindowController>& type);

protected:
    void OnLoadSavedDataButtonClicked() override { Load(); }

private:
    Engine::Task<> Load();
    bool _isLoading = false;
};

// Asks, deletes, says how that ended, and ends the game when there is nobody left to play.
class ADeletionButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ADeletionButton>& type);

protected:
    using Deletion = Engine::Task<bool> (*)();
    void OnCreate() override;
    virtual Deletion WhatDeletes() const = 0;

private:
    using Window = Engine::Ref<Orvo::View::WindowDefinition>;
    using Setup = Engine::Ref<Orvo::View::ConfirmationWindowSetup>;
    void OnClicked();
    // The button may go meanwhile.
    static Engine::Task<> AskAndDelete(Deletion deletion, Window window, Setup question, Setup deleted, Setup notDeleted);

    Window _deleteConfirmationWindow;
    Setup _confirmationWindowSetup, _successfullyDeletedConfirmationWindowSetup, _errorConfirmationWindowSetup;
    Engine::Ref<Engine::Button> _deleteButton;
    Engine::Task<> _deletion;
};

class AccountDeletionButton : public ADeletionButton {
public:
    static void Describe(Engine::TypeBuilder<AccountDeletionButton>& type);

protected:
    Deletion WhatDeletes() const override;
};
class LocalSaveDeletionButton : public ADeletionButton {
public:
    static void Describe(Engine::TypeBuilder<LocalSaveDeletionButton>& type);

protected:
    Deletion WhatDeletes() const override;
};

}  // namespace Entities::Authentication
