/*
 * Declares the window for changing the player's name and the view that displays it. Text changes
 * update the message, the price and the confirm button; a click on that button leads to
 * ChangeName, which awaits Pay and then Send. The outcome reaches other code through the two
 * signals, one for success and one for failure.
 */
#pragma once

#include "engine/tween/Tween.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/text/ProfanityFilter.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/profile/IProfileManager.h"

namespace Engine {
class Button;
class InputField;
}  // namespace Engine
namespace Orvo::Currencies {
class CurrencyDisplay;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

namespace Entities::Profile {

enum class ChangeNameErrorState { None = 0, Success = 1, InvalidName = 2, ProfaneName = 3, NameNotAvailable = 4, ServerError = 5 };

// Stores whether the window was opened from the leaderboards.
class ChangeNameWindowContext : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ChangeNameWindowContext>& type);
    // Read-only for other code; the value comes from the data of the sheet.
    bool OpenedInLeaderboards() const { return _openedInLeaderboards; }

private:
    bool _openedInLeaderboards = false;
};

// Lets the player choose a name. The first change is free.
class ChangeNameWindowController : public Orvo::View::WindowController<ChangeNameWindowContext> {
public:
    // The minimum number of UTF-16 units in a name, not of bytes.
    static constexpr int MinLength = 3;
    static void Describe(Engine::TypeBuilder<ChangeNameWindowController>& type);
    Engine::Signal<> ChangeCompletedSignal;
    // Sent when the request fails. A payment that is declined or fails sends neither signal.
    Engine::Signal<> ChangeFailedSignal;

protected:
    Orvo::Core::Param DefaultContext() const override { return _usualContext; }
    void PrepareToOpenWindow(ChangeNameWindowContext& context) override;
    void OnCreate() override;

private:
    void OnTextChanged(const std::string& text);
    void OnConfirmClicked();
    void OnRandomClicked();
    // The three tasks take the name by value, because they keep running after the click handler
    // and its local string are gone.
    Engine::Task<bool> Pay(std::string name);
    Engine::Task<NameChangeResult> Send(std::string name);
    Engine::Task<> ChangeName(std::string name);
    void Show(ChangeNameErrorState state);
    void RefreshCost();

    Engine::Ref<Engine::InputField> _inputField;
    Engine::Ref<Engine::Button> _confirmButton;
    Engine::Ref<Engine::Button> _generateRandomButton;
    Engine::Ref<Orvo::Utils::WordGenerator> _nameGenerator;
    Engine::Ref<Orvo::Utils::ProfanityFilter> _profanityFilter;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _resultState;
    Orvo::View::ToggleRef _sendingRequestToggle;  // on until the account has answered
    Orvo::View::ToggleRef _isFreeToggle;
    Orvo::View::ToggleRef _openedInLeaderboardsToggle;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _costDisplay;
    Engine::Ref<ChangeNameWindowContext> _usualContext;
    // Set while Pay or Send runs, so that a second click can't start another change.
    bool _isSending = false;
    // Kept so that a confirm can complete the animation and a new random name can replace it.
    Engine::Ref<Engine::Tween> _typing;
};

class PlayerNameDisplayController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PlayerNameDisplayController>& type);

protected:
    void OnShow() override;

private:
    void Refresh();
    Orvo::View::TextRef _playerNameText;
};

}  // namespace Entities::Profile
