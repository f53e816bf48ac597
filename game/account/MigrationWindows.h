#pragma once

#include "engine/ui/Button.h"
#include "framework/ui/window/WindowController.h"

namespace Entities::Authentication {

// Asks players who have played before whether they want to restore their progress.
class MigrationWindowController : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<MigrationWindowController>& type);

protected:
    void OnCreate() override;
    virtual void OnLoadSavedDataButtonClicked() {}

private:
    Engine::Ref<Engine::Button> _cancelButton, _loadSavedDataButton;
};

// Restores the progress of a player whose account was only linked to a platform.
class QuonMigrationWindowController : public MigrationWindowController {
protected:
    void OnLoadSavedDataButtonClicked() override { Load(); }

private:
    Engine::Task<> Load();
    bool _isLoading = false;
};

}  // namespace Entities::Authentication
