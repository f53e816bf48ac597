#pragma once

#include "engine/ui/Button.h"
#include "framework/ui/window/WindowController.h"

namespace Entities::Authentication {

// Asks whoever has played before whether he wants that back.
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
protected:
    void OnLoadSavedDataButtonClicked() override { Load(); }

private:
    Engine::Task<> Load();
    bool _isLoading = false;
};

}  // namespace Entities::Authentication
