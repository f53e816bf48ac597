/*
 * Answers the calls to an offer wall network locally, with one saved integer per user in which
 * each completed task is a bit. The buttons of the window set these bits, and RequestBalance adds
 * up the credits of the tasks whose bits are set. Results go back as events through Notify, which
 * can happen before the call returns. Connect has to come first, because the key of the saved
 * integer contains the user ID.
 */
#include "services/ads/offerwall/SimulatedOfferWall.h"

#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowController.h"

namespace Orvo::Adverts {

namespace Preferences = Engine::Preferences;
using WallEvent = OfferWallEvent::Kind;

void SimulatedOfferWall::Connect(const std::string&, const std::string& userID) {
    _userID = userID;
    // The counter falls with every call. With 2, the first two attempts fail and the third
    // connects.
    if (_failedConnects-- > 0) return Notify({WallEvent::ConnectFailed, "There is no connection"});
    Notify({WallEvent::Connected});
}

// The shift is done before the &. If tasks 0 and 2 are done, the integer is 5, and 5 >> 2 & 1 is
// 1.
bool SimulatedOfferWall::IsDone(std::size_t offer) const { return Preferences::GetInt(DoneKey()) >> offer & 1; }

void SimulatedOfferWall::CompleteOffer(std::size_t offer) {
    // Setting a bit twice changes nothing, so a repeated call can't raise the balance.
    Preferences::SetInt(DoneKey(), Preferences::GetInt(DoneKey()) | 1 << offer);
    Preferences::Save();
}

void SimulatedOfferWall::RequestBalance() {
    std::int64_t balance = 0;
    // The sum covers all completed tasks, not just new ones. With credits of 100, 250 and 500 and
    // tasks 0 and 2 done, each request reports 600.
    for (std::size_t i = 0; i < _credits.size(); ++i) balance += IsDone(i) ? _credits[i] : 0;
    Notify({WallEvent::Balance, "credits", balance});
}

// Returns whether the wall or the message can be shown. The message is meant for players who have completed some of the tasks, but not all. It isn't
// shown after the wall was opened.
bool SimulatedOfferWall::IsContentReady(const std::string& placement) const {
    if (placement != _messagePlacement) return true;
    int completedOffers = Preferences::GetInt(DoneKey());
    // With three tasks the last number is 7, so the message is possible for 1 to 6.
    return !_wasOpened && completedOffers != 0 && completedOffers != (1 << _credits.size()) - 1;
}

// Takes the placement by value, because the text is needed again after the wait, when the caller's
// string may be gone.
Engine::Task<> SimulatedOfferWall::Open(std::string placement) {
    _wasOpened = true;
    Notify({WallEvent::Shown, placement});
    co_await View::AskPlayer(_window.Get(), this);
    Notify({WallEvent::Dismissed, placement});
}

// Its window

class OfferWallWindow : public View::WindowController<SimulatedOfferWall> {
public:
    static void Describe(Engine::TypeBuilder<OfferWallWindow>& type) {
        type.Base<View::BaseWindowController>();
        type.Fields<&OfferWallWindow::_buttons, &OfferWallWindow::_amounts>();
    }

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        for (std::size_t i = 0; i < _buttons.size(); ++i) {
            // Empty entries are skipped but keep their index, since a button's position decides
            // which task it completes.
            if (!_buttons[i]) continue;
            _buttons[i]->Clicked.AddListener({this, [this, i] {
                                                  CurrentContext().CompleteOffer(i);
                                                  _buttons[i]->SetInteractable(false);
                                              }});
        }
    }

    // Listeners are added once in OnCreate, but the state of the buttons is set here from the
    // saved bits each time.
    void PrepareToOpenWindow(Context& wall) override {
        for (std::size_t i = 0; i < std::min(_buttons.size(), wall.Credits().size()); ++i) {
            if (_buttons[i]) _buttons[i]->SetInteractable(!wall.IsDone(i));
            if (i < _amounts.size() && _amounts[i]) _amounts[i]->SetText(Utils::FormatHelper::FormatLargeNumber(wall.Credits()[i]));
        }
    }

private:
    std::vector<Engine::Ref<Engine::Button>> _buttons;  // one button for each task
    std::vector<Engine::Ref<Engine::Text>> _amounts;
};

void SimulatedOfferWall::Describe(Engine::TypeBuilder<SimulatedOfferWall>& type) {
    type.Fields<&SimulatedOfferWall::_window, &SimulatedOfferWall::_credits, &SimulatedOfferWall::_messagePlacement>();
    type.Field<&SimulatedOfferWall::_failedConnects>().AtLeast(0);
}

}  // namespace Orvo::Adverts
