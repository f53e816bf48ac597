/*
 * Runs the window in which a player types or draws a name, pays for it and sends it to the
 * backend, and also contains a small view that shows the current name. Each edit goes through
 * FindError, which decides the message and whether the confirm button works. A confirmed name
 * passes the profanity filter, then ChangeName awaits Pay and, only if that succeeds, Send. The
 * profile service holds the name and its price, and _isSending blocks a second change while one is
 * running.
 */
#include <unicode/unistr.h>

#include "engine/callbacks/Busy.h"
#include "engine/math/Random.h"
#include "engine/tween/Tween.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/FluentExtensions.h"
#include "framework/core/text/ProfanityFilter.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/profile/IProfileManager.h"
#include "services/account/IPlayerAccount.h"

namespace Entities::Profile {

using Orvo::Core::AGame;

// None is the only state that enables the confirm button. InvalidName and NameNotAvailable come
// from local checks in FindError, while a request that fails shows ServerError whatever the
// reason.
enum class ChangeNameErrorState { None = 0, Success = 1, InvalidName = 2, ProfaneName = 3, NameNotAvailable = 4, ServerError = 5 };

// Stores whether the window was opened from the leaderboards.
struct ChangeNameWindowContext {
    static void Describe(Engine::TypeBuilder<ChangeNameWindowContext>& type);
    bool OpenedInLeaderboards = false;
};

// Lets the player choose a name. The first change is free.
class ChangeNameWindowController : public Orvo::View::WindowController<ChangeNameWindowContext> {
public:
    // Counted in UTF-16 units, not in bytes; see IsLongEnough.
    static constexpr int MinLength = 3;
    static void Describe(Engine::TypeBuilder<ChangeNameWindowController>& type);
    Engine::Signal<> ChangeCompletedSignal;
    Engine::Signal<> ChangeFailedSignal;

protected:
    // A default context has OpenedInLeaderboards off, so only a caller that passes its own context
    // can turn that toggle on.
    Orvo::Core::Param DefaultContext() const override { return ChangeNameWindowContext(); }
    void PrepareToOpenWindow(const ChangeNameWindowContext& context) override;
    void OnCreate() override;

private:
    void OnTextChanged(const std::string& text);
    void OnConfirmClicked();
    void OnRandomClicked();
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
    Orvo::View::ToggleRef _sendingRequestToggle;  // on while the name is being sent
    Orvo::View::ToggleRef _isFreeToggle;
    Orvo::View::ToggleRef _openedInLeaderboardsToggle;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _costDisplay;

    // True during both Pay and Send. OnConfirmClicked checks it, because the button itself is
    // disabled only during Send.
    bool _isSending = false;
    // The animation that writes a random name into the field. Confirming completes it, and drawing
    // another name kills it.
    Engine::Ref<Engine::Tween> _typing;
};

// Shows the player's name and keeps it up to date while visible. It listens only while shown, so
// OnShow also refreshes once to catch changes made while it was hidden.
class PlayerNameDisplayController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PlayerNameDisplayController>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&PlayerNameDisplayController::_playerNameText>().Needed();
    }

protected:
    void OnShow() override {
        if (auto* profile = AGame::Service<IProfileManager>())
            ListenWhileShown(profile->OnNameChanged(), {this, &PlayerNameDisplayController::Refresh});
        Refresh();
    }

private:
    void Refresh() {
        // Without a profile service the text keeps its previous value.
        if (auto* profile = AGame::Service<IProfileManager>()) Orvo::View::SetText(_playerNameText, profile->ShownName());
    }
    Orvo::View::TextRef _playerNameText;
};

// Converts to UTF-16 before counting, so that accented letters don't count as several characters.
// "Jé" takes three bytes in UTF-8 but has a length of 2, which is too short, while "Zoé" has 3 and
// passes.
static bool IsLongEnough(const std::string& name) { return icu::UnicodeString::fromUTF8(name).length() >= ChangeNameWindowController::MinLength; }

void ChangeNameWindowController::OnCreate() {
    WindowController::OnCreate();
    _inputField->TextChanged.AddListener({this, &ChangeNameWindowController::OnTextChanged});
    _confirmButton->Clicked.AddListener({this, &ChangeNameWindowController::OnConfirmClicked});
    // The random button is optional, unlike the input field and the confirm button.
    if (_generateRandomButton) _generateRandomButton->Clicked.AddListener({this, &ChangeNameWindowController::OnRandomClicked});
}

void ChangeNameWindowController::PrepareToOpenWindow(const ChangeNameWindowContext& context) {
    Orvo::View::SetToggle(_openedInLeaderboardsToggle, context.OpenedInLeaderboards);
    auto* profile = AGame::Service<IProfileManager>();
    // Offers the current name for editing only if the player has chosen one. Otherwise the field
    // starts empty instead of showing a name the player never picked.
    _inputField->SetText(profile && profile->HasChosenName() ? profile->GetName() : "");
    // Sets the button and the price for the initial text. An empty field gives InvalidName here,
    // so the next line resets the message: the window opens without an error, but the button stays
    // disabled until the name is valid.
    OnTextChanged(_inputField->GetText());
    Show(ChangeNameErrorState::None);
}

void ChangeNameWindowController::Show(ChangeNameErrorState state) {
    if (_resultState) _resultState->ApplyState(state);
}

// Hides the price while the field contains the current name, because confirming that costs nothing.
void ChangeNameWindowController::RefreshCost() {
    auto* profile = AGame::Service<IProfileManager>();
    if (!profile) return;
    // Set before the check for the cost display, so the free toggle also works in a layout without
    // one.
    Orvo::View::SetToggle(_isFreeToggle, profile->IsNameChangeFree());
    if (!_costDisplay) return;
    _costDisplay->SetAmount(profile->NameChangeCost());
    _costDisplay->GetObject().SetActive(_inputField->GetText() != profile->ShownName());
}

// Checks the length first, so "Bo" gives InvalidName and never reaches the account rules. The
// profanity filter isn't part of this check; it runs only on confirm.
static ChangeNameErrorState FindError(const std::string& name) {
    if (!IsLongEnough(name)) return ChangeNameErrorState::InvalidName;
    return Orvo::Accounts::IsValidName(name) ? ChangeNameErrorState::None : ChangeNameErrorState::NameNotAvailable;
}

void ChangeNameWindowController::OnTextChanged(const std::string& text) {
    Show(FindError(text));
    _confirmButton->SetInteractable(FindError(text) == ChangeNameErrorState::None);
    RefreshCost();
}

void ChangeNameWindowController::OnConfirmClicked() {
    // Finishes a running animation first. Otherwise the field could hold just the first part of
    // the random name, and that part would be confirmed.
    if (_typing) _typing->Complete();
    std::string name = _inputField->GetText(), clean = _profanityFilter ? _profanityFilter->ReplaceAll(name) : name;
    if (FindError(name) != ChangeNameErrorState::None) return Show(FindError(name));
    // The filter changed something, so the player gets the cleaned text back and has to confirm
    // again. The state is shown after SetText so that it is the last one applied.
    if (clean != name) {
        _inputField->SetText(clean);
        return Show(ChangeNameErrorState::ProfaneName);
    }
    auto* profile = AGame::Service<IProfileManager>();
    if (!profile || _isSending) return;
    // Confirming the current name counts as a success without payment or a request. Listeners get
    // the same signal as after a real change.
    if (profile->ShownName() == name) {
        Show(ChangeNameErrorState::Success);
        return ChangeCompletedSignal.Dispatch();
    }
    ChangeName(std::move(name));
}

// Asks the player to confirm the price, then spends it. Returns false if the player declines, the
// profile service is gone or the cost can't be spent; ChangeName then stops without a message or
// signal.
Engine::Task<bool> ChangeNameWindowController::Pay(std::string name) {
    using namespace Orvo::Currencies;
    Engine::Busy busy(_isSending);
    auto* profile = AGame::Service<IProfileManager>();
    std::vector<CurrencyAmount> prices;
    // For a free change the list stays empty, but the confirmation call is still made.
    if (!profile->IsNameChangeFree()) prices.push_back(profile->NameChangeCost());
    if (co_await IShopping::TryShowAndWaitConfirmAsync(prices, {.Name = name}) == PurchaseConfirmResult::Denied) co_return false;
    // Gets the service again, because it may have gone away while the player was deciding.
    profile = AGame::Service<IProfileManager>();
    co_return profile && profile->TrySpendNameChangeCost(name);
}

// Sends the name to the backend. Disables the button until the backend has answered.
Engine::Task<NameChangeResult> ChangeNameWindowController::Send(std::string name) {
    Engine::Busy busy(_isSending);
    Engine::SelectableSleep sleep(_confirmButton.Get());
    Show(ChangeNameErrorState::None);
    Orvo::View::SetToggle(_sendingRequestToggle, true);
    NameChangeResult result = co_await AGame::Service<IProfileManager>()->TryChangeName(std::move(name));
    Orvo::View::SetToggle(_sendingRequestToggle, false);
    co_return result;
}

// Send relies on Pay having returned true, which means that the profile service was there a moment
// ago. Keep this order.
Engine::Task<> ChangeNameWindowController::ChangeName(std::string name) {
    if (!co_await Pay(name)) co_return;
    NameChangeResult result = co_await Send(std::move(name));
    // Shows the name from the result, which may differ from the one sent. On failure the typed
    // text stays in the field.
    if (result.Success) _inputField->SetText(result.ResultingName);
    RefreshCost();
    // Comes after the field and price updates so that the outcome is the last state applied.
    Show(result.Success ? ChangeNameErrorState::Success : ChangeNameErrorState::ServerError);
    (result.Success ? ChangeCompletedSignal : ChangeFailedSignal).Dispatch();
}

// Draws up to 100 random names until one passes the profanity filter.
void ChangeNameWindowController::OnRandomClicked() {
    std::string name;
    for (int attempt = 0; _nameGenerator && attempt < 100; ++attempt) {
        name = _nameGenerator->GenerateRandomWord(Engine::Random::Range(0, std::numeric_limits<int>::max()));
        if (!name.empty() && (!_profanityFilter || !_profanityFilter->Contains(name))) break;
        // Clears a rejected name. If all 100 attempts fail, or there is no generator, the name is
        // empty and the field stays untouched.
        name.clear();
    }
    if (name.empty()) return;
    // Stops the previous animation so that two of them don't write to the field at once.
    if (_typing) _typing->Kill();
    // Types the name in 0.3 seconds of unscaled time, so it also runs while the game's time scale
    // is zero.
    _typing = &Orvo::Core::FluentExtensions::DOText(*_inputField, name, 0.3f, false).SetUnscaled();
}

void ChangeNameWindowContext::Describe(Engine::TypeBuilder<ChangeNameWindowContext>& type) {
    // Data stored under the former name is still matched to this field, so keep that name while
    // such data exists.
    type.Field<&ChangeNameWindowContext::OpenedInLeaderboards>().FormerName("closeOnChange");
}
void ChangeNameWindowController::Describe(Engine::TypeBuilder<ChangeNameWindowController>& type) {
    using Self = ChangeNameWindowController;
    type.Base<BaseWindowController>();
    // OnCreate uses these two without a null check, so they are required. The references below may
    // be empty and are checked before use.
    type.Field<&Self::_inputField>().Needed();
    type.Field<&Self::_confirmButton>().Needed();
    type.Field("randomButton", &Self::_generateRandomButton);
    type.Fields<&Self::_nameGenerator, &Self::_profanityFilter>();
    type.Field<&Self::_resultState>().Shows<ChangeNameErrorState>();
    type.Field("sendingToggle", &Self::_sendingRequestToggle);
    type.Fields<&Self::_isFreeToggle, &Self::_costDisplay, &Self::_openedInLeaderboardsToggle>();
}

}  // namespace Entities::Profile
