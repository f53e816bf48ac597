/*
 * Lets the game's screens react to an update that the store downloads in the background. A
 * requirement tells other content whether such an update is in progress, and a button shows how
 * far it is and starts the installation. Both read the state from ClientUpdateManager when they
 * need it and keep no copy, so DownloadChanged just tells them to read again. While there is no
 * manager, both act as if there were no update.
 */
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "services/clientupdates/ClientUpdateManager.h"

namespace Orvo::ClientUpdates {

using Core::AGame;

// Met while the store downloads a new version, or has downloaded it.
class UpdateInProgressCondition : public Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<UpdateInProgressCondition>& type) {
        type.SaveName("UpdateInProgressCondition").Base<ABoolRequirement>();
    }
    void RegisterListeners() override {
        // GetValue depends on nothing but the download state, so this is the one signal to listen
        // to.
        WhenService<ClientUpdateManager>([this](ClientUpdateManager& updates) { ListenTo(updates.DownloadChanged); });
    }

protected:
    bool GetValue() const override {
        auto* updates = AGame::Service<ClientUpdateManager>();
        return updates && updates->IsUpdateInProgress();
    }
};

// Shows the progress of the download. Once it is complete, a tap installs the update.
class RadialUpdateButtonController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<RadialUpdateButtonController>& type) {
        type.Base<AViewBehaviour>();
        // OnCreate and Refresh use the button without a check, so it must be assigned. The image
        // and the state display are optional, and Refresh skips them if they are missing.
        type.Field<&RadialUpdateButtonController::_button>().Needed();
        type.Fields<&RadialUpdateButtonController::_fillImage>();
        type.Field<&RadialUpdateButtonController::_downloadState>().Shows<UpdateState>();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        _button->Clicked.AddListener({this, &RadialUpdateButtonController::OnClicked});
    }
    void OnShow() override {
        AViewBehaviour::OnShow();
        if (auto* updates = AGame::Service<ClientUpdateManager>())
            ListenWhileShown(updates->DownloadChanged, {this, &RadialUpdateButtonController::Refresh});
        // The signal reports later changes. A state that was reached while the button was hidden
        // has to be read here.
        Refresh();
    }

private:
    void Refresh() {
        auto* updates = AGame::Service<ClientUpdateManager>();
        UpdateState state = updates ? updates->DownloadState() : UpdateState::None;
        // With the state Downloading and a progress of 0.4, the image is filled to 0.4 and the
        // button still ignores taps. It accepts them from AwaitingInstall on, because there is
        // nothing to install before.
        _button->SetInteractable(state == UpdateState::AwaitingInstall);
        if (_fillImage) _fillImage->SetFillAmount(updates ? updates->UpdateProgress() : 0);
        if (_downloadState) _downloadState->ApplyState(state);
    }
    void OnClicked() {
        if (auto* updates = AGame::Service<ClientUpdateManager>()) updates->Install();
    }

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::Image> _fillImage;
    Engine::Ref<StateControls::AMultiStateBehaviour> _downloadState;
};

}  // namespace Orvo::ClientUpdates
