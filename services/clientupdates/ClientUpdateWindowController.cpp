/*
 * Fills the window that offers a newer version, and handles its two buttons. PrepareToOpenWindow
 * gets the context with the versions and the store link, and the click handlers later read it
 * through CurrentContext. Whether the update is required is derived from the versions in the
 * context, so the toggle and both handlers agree on it.
 */
#include "engine/ui/Button.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/platform/AExternalLink.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/window/WindowController.h"
#include "services/clientupdates/ClientUpdateManager.h"

namespace Entities::ClientUpdates {

using Orvo::ClientUpdates::ClientUpdateContext;

// Asks the player to update the game in the store. If the update is required, the window can't be closed.
class ClientUpdateWindowController : public Orvo::View::WindowController<ClientUpdateContext> {
public:
    static void Describe(Engine::TypeBuilder<ClientUpdateWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Field<&ClientUpdateWindowController::_versions>().Needed().Placeholders({"NEW", "CURRENT"});
        type.Field<&ClientUpdateWindowController::_ignoreButton>().Needed();
        type.Field<&ClientUpdateWindowController::_updateButton>().Needed();
        type.Field<&ClientUpdateWindowController::_updateRequiredToggle>().Needed();
    }

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        _ignoreButton->Clicked.AddListener({this, &ClientUpdateWindowController::Ignore});
        _updateButton->Clicked.AddListener({this, &ClientUpdateWindowController::Update});
    }
    void PrepareToOpenWindow(const ClientUpdateContext& context) override {
        _updateRequiredToggle->SetState(context.IsRequired(), true);
        // The number of the build is only shown if the versions don't differ otherwise.
        bool isOtherBuild = context.NewVersion().CompareTo(context.CurrentVersion, Orvo::Core::Version::Category::Patch) == 0;
        // If 1.4.2 with build 7 is replaced by 1.4.2 with build 9, the comparison up to the patch
        // gives 0 and four parts are shown, because three would look the same. For 1.4.2 and
        // 1.5.0, three parts are enough.
        _versions->SetParameterValue("NEW", context.NewVersion().GetString(isOtherBuild ? 4 : 3, "", ""));
        _versions->SetParameterValue("CURRENT", context.CurrentVersion.GetString(isOtherBuild ? 4 : 3, "", ""));
        // Comes after both values are set, so that the text is built from the new pair.
        _versions->OnLocalize();
    }

private:
    void Ignore() {
        // This check keeps a required update from being declined, whatever the toggle does with
        // the button.
        if (!CurrentContext().IsRequired()) CloseWindow(true);
    }
    void Update() {
        // Without a store link nothing opens, but the window of a recommended update still closes
        // below.
        if (CurrentContext().Store) CurrentContext().Store->Open();
        // A required update leaves the window open, so a player who comes back from the store
        // without updating still finds it.
        if (!CurrentContext().IsRequired()) CloseWindow(false);
    }

    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _versions;
    Engine::Ref<Engine::Button> _ignoreButton;
    Engine::Ref<Engine::Button> _updateButton;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _updateRequiredToggle;
};

}  // namespace Entities::ClientUpdates
