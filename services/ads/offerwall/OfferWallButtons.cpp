/*
 * Two buttons for the offer wall: one opens it, the other asks for rewards that haven't arrived
 * yet. The first derives its state anew from the ads service at each signal and click. The second
 * keeps its own state, since it waits for an answer from OfferWallManager, and then opens the
 * letter that contains the reward. Both work without a multi-state display or a button, and treat
 * a missing service as a normal case.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/NativeShare.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "services/ads/IAds.h"
#include "services/ads/offerwall/OfferWallManager.h"
#include "services/news/NewsManager.h"

namespace Orvo::Adverts {
namespace {

using Core::AGame;

enum class OfferWallState { Unavailable = 0, Ready = 1, Opened = 2 };

// Opens the offer wall.
class OpenOfferWallButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OpenOfferWallButton>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&OpenOfferWallButton::_button, &OpenOfferWallButton::_placementID, &OpenOfferWallButton::_unavailable>();
        type.Field<&OpenOfferWallButton::_multiState>().Shows<OfferWallState>();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (!_button) _button = GetComponent<Engine::Button>();
        if (_button) _button->Clicked.AddListener({this, &OpenOfferWallButton::OnClick});
    }
    void OnShow() override {
        AViewBehaviour::OnShow();
        if (auto* ads = AGame::Service<IAds>()) {
            // These listeners work only while the button is shown. The call of UpdateState below
            // catches up on changes that happened while it was hidden.
            ListenWhileShown(ads->OnOfferWallLoadedChangeSignal, {this, &OpenOfferWallButton::UpdateState});
            ListenWhileShown(ads->OnOfferWallVisibleChangeSignal, {this, &OpenOfferWallButton::UpdateState});
        }
        UpdateState();
    }

private:
    void UpdateState() {
        using enum OfferWallState;
        auto* ads = AGame::Service<IAds>();
        // Readiness is checked first, so a wall that isn't ready counts as unavailable even if it
        // is visible. Only Ready leaves the button clickable.
        OfferWallState state = !ads || !ads->IsOfferWallReady() ? Unavailable : ads->IsVisible(AdType::OfferWall) ? Opened : Ready;
        if (_multiState) _multiState->ApplyState(state);
        if (_button) _button->SetInteractable(state == Ready);
    }

    void OnClick() {
        auto* ads = AGame::Service<IAds>();
        // The wall may have become unavailable since the last update of the state, so the result
        // decides whether the player sees the message.
        if (!ads || !ads->ShowOfferWallIfReady(_placementID)) {
            Debug::LogError("[OfferWall] Failed to show on Click", this);
            Utils::AndroidToast::ShowMessage(_unavailable.GetSafeLocalizedString("Currently unavailable"));
        }
        UpdateState();
    }

    Engine::Ref<Engine::Button> _button;
    std::string _placementID;
    Localization::EngineLocalizedString _unavailable;              // the message if the offer wall can't open
    Engine::Ref<StateControls::AMultiStateBehaviour> _multiState;  // its states are named after OfferWallState
};

enum class BtnState { Idle = 0, WaitingForResult = 1, Failed = 2, NothingNew = 3 };

// Lets the player check whether rewards from the offer wall have arrived.
class OfferWallCurrencyUpdateButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OfferWallCurrencyUpdateButton>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&OfferWallCurrencyUpdateButton::_button>();
        type.Field<&OfferWallCurrencyUpdateButton::_multiState>().Shows<BtnState>();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (!_button) _button = GetComponent<Engine::Button>();
        if (_button) _button->Clicked.AddListener({this, &OfferWallCurrencyUpdateButton::OnClick});
    }
    void OnShow() override {
        AViewBehaviour::OnShow();
        // Clears the result of an earlier check, such as Failed or NothingNew, when the button
        // appears again.
        SetState(BtnState::Idle);
    }

private:
    void SetState(BtnState state) {
        _currentState = state;
        if (_multiState) _multiState->ApplyState(state);
    }
    void OnClick() {
        // Clicks during a running check are ignored, so that it isn't started twice.
        if (_currentState != BtnState::WaitingForResult) Ask(this);
    }

    // Static, with a reference instead of this, because the button can be destroyed while the task
    // waits. After the wait, self must be tested before it is used.
    static Engine::Task<> Ask(Engine::Ref<OfferWallCurrencyUpdateButton> self) {
        self->SetState(BtnState::WaitingForResult);
        // Failed remains the result if there is no manager or if CheckForRewards throws, for
        // example because the ads service is missing.
        BtnState end = BtnState::Failed;
        try {
            auto* manager = AGame::Service<OfferWallManager>();
            if (manager) end = co_await manager->CheckForRewards() ? BtnState::Idle : BtnState::NothingNew;
        } catch (const std::exception& error) {
            Debug::LogWarning(fmt::format("[OfferWall] {}", error.what()));
        }
        if (!self) co_return;
        // Opens a letter with an earlier reward from the offer wall, if the player hasn't read it yet.
        auto* news = AGame::Service<News::NewsManager>();
        News::Letter letter = news ? news->TryToGetUnopenedPopupNewsInstance() : nullptr;
        // Other unopened letters are left alone; the prefix marks those sent by OfferWallManager.
        // Finding one replaces even Failed or NothingNew, since the player does get a reward.
        if (letter && letter->ID().starts_with(OfferWallManager::LetterPrefix)) {
            end = BtnState::Idle;
            news->OpenNewsDetailWindow(letter, "offerWall", true);
        }
        // Tested again, because opening the letter's window may have removed the button.
        if (self) self->SetState(end);
    }

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<StateControls::AMultiStateBehaviour> _multiState;  // its states are named after BtnState
    BtnState _currentState = BtnState::Idle;
};

}  // namespace
}  // namespace Orvo::Adverts
