#pragma once

#include "engine/ui/Button.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/ConfirmationWindow.h"

namespace Entities::Authentication {

// Asks the player to confirm, deletes the account or the save, shows the result, and ends the game if the deletion succeeded.
class ADeletionButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ADeletionButton>& type);

protected:
    // Returns nullopt if the player cancels.
    using Deletion = Engine::Task<std::optional<bool>> (*)();
    void OnCreate() override;
    virtual Deletion WhatDeletes() const = 0;

private:
    using Window = Engine::Ref<Orvo::View::WindowDefinition>;
    using Setup = Engine::Ref<Orvo::View::ConfirmationWindowSetup>;
    void OnClicked();
    // Static, because the button may be destroyed while the deletion is running.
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

}  // namespace Entities::Authentication
