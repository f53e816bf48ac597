/*
 * Shows a run and its modules on screen through small components, each tied to widgets that
 * Describe lets designers choose. They override hooks of their base classes: InitializeSeason and
 * InitializeModule attach listeners, Refresh copies the current state into the widgets, and
 * TerminateSeason reacts to the end. Refresh asks for Season() or Module() anew and copes with
 * null, so nothing about the run is stored here. DisplayIfTimedModuleActive works differently: it
 * is a view that finds its module through SeasonalityManager.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/modules/SeasonLookModules.h"

// Components that designers can add to a SeasonController.
namespace Orvo::Seasonality {

// A button that opens a window about the run.
class OpenSeasonWindowComponent : public ASeasonComponent {
public:
    static void Describe(Engine::TypeBuilder<OpenSeasonWindowComponent>& type) {
        type.Field("button", &OpenSeasonWindowComponent::_openSeasonWindowButton).Needed();
        type.Field("window", &OpenSeasonWindowComponent::_seasonWindow).Needed();
    }

protected:
    void InitializeSeason() override { ListenToClicks(_openSeasonWindowButton, {this, &OpenSeasonWindowComponent::OnClick}); }

private:
    void OnClick() {
        // The run is looked up at the click, not when the listener is attached, and is handed to
        // the window so that it shows this run.
        if (Season() && _seasonWindow) _seasonWindow->OpenWindow(Season());
    }

    Engine::Ref<Engine::Button> _openSeasonWindowButton;
    Engine::Ref<View::WindowDefinition> _seasonWindow;
};

// Closes a window when the season that it shows is over.
class CloseWindowSeasonComponent : public ASeasonComponent {
public:
    static void Describe(Engine::TypeBuilder<CloseWindowSeasonComponent>& type) { type.Field<&CloseWindowSeasonComponent::_window>().Needed(); }

protected:
    void TerminateSeason() override {
        using enum View::WindowDetail::WindowState;
        // A window in another state is left alone, so one that is already closing isn't closed
        // twice.
        if (_window && (_window->State() == Opening || _window->State() == Opened)) _window->CloseWindow();
    }

private:
    Engine::Ref<View::BaseWindowController> _window;
};

// Passes the state of the season to a widget with one look for each state. Without a season the
// widget gets Undefined, so that state needs a look as well.
class StateSeasonComponent : public ASeasonComponent {
public:
    static void Describe(Engine::TypeBuilder<StateSeasonComponent>& type) {
        type.Field<&StateSeasonComponent::_state>().Needed().Shows<SeasonState>();
    }
    void Refresh() override {
        if (_state) _state->ApplyState(Season() ? Season()->CurrentState() : SeasonState::Undefined);
    }

private:
    Engine::Ref<StateControls::AMultiStateBehaviour> _state;
};

// Counts down to the start of the season, then to its end, and then to the end of the overtime.
class TimerSeasonComponent : public ASeasonComponent {
public:
    static void Describe(Engine::TypeBuilder<TimerSeasonComponent>& type) { type.Field<&TimerSeasonComponent::_timer>().Needed(); }
    void Refresh() override {
        // Hands over just the ID of the run's timer; no time is calculated here.
        if (_timer) _timer->SetTimerID(Season() ? Season()->TimerID() : "");
    }

private:
    Engine::Ref<Timer::SimpleTimerView> _timer;
};

// Turns a toggle on while the season is active.
class ToggleWhenSeasonActiveSeasonComponent : public ASeasonComponent {
public:
    static void Describe(Engine::TypeBuilder<ToggleWhenSeasonActiveSeasonComponent>& type) {
        type.Field<&ToggleWhenSeasonActiveSeasonComponent::_toggle>().Needed();
    }
    void Refresh() override {
        // Without a run the toggle is turned off rather than left as it was.
        if (_toggle) _toggle->SetState(Season() && Season()->IsActive());
    }

private:
    Engine::Ref<StateControls::AToggleableBehaviour> _toggle;
};

// Shows the title and description of the season. Neither text is marked as needed, so a widget can
// show just one of them.
class TitleSeasonComponent : public ASeasonModuleComponent<TitleSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<TitleSeasonComponent>& type) {
        type.Base<ASeasonModuleComponent>();
        type.Field("title", &TitleSeasonComponent::_titleText);
        type.Field("description", &TitleSeasonComponent::_descriptionText);
    }
    void Refresh() override {
        ASeasonModuleComponent::Refresh();
        // Without a module the texts keep what they showed last.
        if (!Module()) return;
        if (_titleText) _titleText->SetTerm(Module()->Title());
        if (_descriptionText) _descriptionText->SetTerm(Module()->Description());
    }

protected:
    bool SwitchesModuleToggle() const override { return false; }

private:
    Engine::Ref<Localization::LocalizeStringEvent> _titleText;
    Engine::Ref<Localization::LocalizeStringEvent> _descriptionText;
};

// Applies the images, colours and texts of the season.
class VisualPresetSeasonComponent : public ASeasonModuleComponent<VisualPresetSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<VisualPresetSeasonComponent>& type) {
        type.Base<ASeasonModuleComponent>();
        type.Field("switchers", &VisualPresetSeasonComponent::_switcherBundle);
    }
    void Refresh() override {
        ASeasonModuleComponent::Refresh();
        // If no look is found, the switchers keep the one applied before. The pointer leads into
        // the run's module or the season's definition and isn't kept after this call.
        if (auto* look = FindLook()) _switcherBundle.ApplyPresets(&look->Presets());
    }

protected:
    bool SwitchesModuleToggle() const override { return false; }

private:
    // A run that has ended while the player was away for a long time has no modules, so its look is taken from the season's definition.
    const VisualPresetSeasonModule* FindLook() const {
        // Covers two cases with one return: the live module if there is one, otherwise null,
        // because without a definition there is nowhere else to search.
        if (Module() || !Season() || !Season()->Definition()) return Module();
        auto templates = Season()->Definition()->GetModuleTemplates<VisualPresetSeasonModule>();
        // A season can have several looks, so the ID set on this component picks the template.
        auto found = std::ranges::find_if(templates, [this](const auto* look) { return HasWantedID(*look); });
        return found == templates.end() ? nullptr : *found;
    }

    VisualPresets::VisualSwitcherBundle _switcherBundle;
};

// Shows only whether a module is active.
class ToggleUniqueModuleComponent : public ASeasonModuleComponent<UniqueSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<ToggleUniqueModuleComponent>& type) {
        type.Base<ABaseSeasonModuleComponent>();
        // UniqueSeasonModule is a general type and a season can have several of them, so the type
        // alone doesn't tell which one is meant.
        type.Check([](const ToggleUniqueModuleComponent& toggle) { return toggle.ID() ? "" : "Set the id of the module whose state is shown."; });
    }
};

// Shows how many things of the season need the player's attention.
class NotificationHolderModuleComponent : public ASeasonModuleComponent<NotificationHolderSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<NotificationHolderModuleComponent>& type) {
        type.Base<ABaseSeasonModuleComponent>();
        type.Field("badge", &NotificationHolderModuleComponent::_notificationEnabled);
        type.Field("number", &NotificationHolderModuleComponent::_count);
    }
    void Refresh() override {
        ASeasonModuleComponent::Refresh();
        // A missing module and a module without a holder are treated alike, as a count of 0.
        auto* holder = Module() ? Module()->NotificationHolder() : nullptr;
        int count = holder ? holder->TotalNotificationsCount() : 0;
        // A count above 0 proves that holder isn't null, so the order of the two tests matters.
        // The badge also needs HasTurn(), but the number doesn't: with 3 notifications and no
        // turn, the badge is off and the text is still 3.
        if (_notificationEnabled) _notificationEnabled->SetState(count > 0 && holder->HasTurn());
        if (_count) _count->SetText(std::to_string(count));
    }

protected:
    void InitializeModule() override {
        // The count can change while the run stays in the same state, so the holder's own signal
        // is needed too. Module() is used without a check, so this hook relies on a module being
        // there.
        if (auto* holder = Module()->NotificationHolder()) ListenTo(holder->StateUpdatedSignal());
    }

private:
    Engine::Ref<StateControls::AToggleableBehaviour> _notificationEnabled;
    Engine::Ref<Engine::Text> _count;
};

// Shows whether a module is active, without a SeasonController. Searches for the season each time the view is shown.
class DisplayIfTimedModuleActive : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<DisplayIfTimedModuleActive>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&DisplayIfTimedModuleActive::_moduleID>().Needed();
        type.Field("toggle", &DisplayIfTimedModuleActive::_isActiveToggle).Needed();
    }

protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        auto* seasons = Core::AGame::Service<SeasonalityManager>();
        // Used twice: TryGetSeason takes the pointer as a yes or no, and the second call fetches
        // the module from the season found. Runs that aren't in progress give null, even if they
        // contain the module.
        auto findModule = [this](const SeasonInstance& season) {
            return season.CurrentState() == SeasonState::InProgress ? season.TryGetModule<TimedSeasonModule>(_moduleID.Get()) : nullptr;
        };
        auto* season = seasons ? seasons->TryGetSeason(findModule) : nullptr;
        auto* module = season ? findModule(*season) : nullptr;
        // Only a module that was found can be listened to. If there is none, the toggle stays off
        // until the view is shown again and the search is repeated.
        if (module) ListenWhileShown(module->StateChanged, {this, &DisplayIfTimedModuleActive::Refresh});
        // Set at once, because the signal reports only later changes.
        if (_isActiveToggle) _isActiveToggle->SetState(module && module->IsActive());
    }

private:
    // Takes the module from the signal, so a change needs no new search for the season.
    void Refresh(SeasonInstance*, ASeasonModule& module) {
        if (_isActiveToggle) _isActiveToggle->SetState(module.IsActive());
    }

    Engine::Ref<SeasonModuleID> _moduleID;
    Engine::Ref<StateControls::AToggleableBehaviour> _isActiveToggle;
};

}  // namespace Orvo::Seasonality
