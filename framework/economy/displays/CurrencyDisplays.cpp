/*
 * Shows currencies, balances and prices, and sells through buttons. While it is visible, a
 * CurrencyController listens to the pocket of its currency and passes the pocket's display value,
 * not the real balance, to a CurrencyDisplay. Flying chunks raise that value only on arrival, by
 * applying the update they carry. RegenDisplay has no listener and reads its pocket in each frame.
 * PurchaseWithCurrencyButton may ask a question first and then pays through MakeDeal, and
 * CurrencyOverlay keeps one controller for each currency it is told to show.
 */
#include "framework/economy/displays/CurrencyDisplays.h"

#include "engine/Screen.h"
#include "engine/draw/Sprite.h"
#include "engine/objects/Instantiate.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/core/time/DateTimeHelper.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/displays/FlyingCurrency.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/ui/window/ConfirmationWindow.h"
#include "framework/ui/window/VisualInfoBubbles.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::Currencies {

using Core::AGame;
using Engine::Vector3;

// Null is ignored, so the display keeps its previous currency.
void CurrencyDefinitionDisplay::SetCurrencyDefinition(ABaseCurrencyDefinition* currency) {
    if (!currency) return;
    _currency = currency;
    if (_icon) _icon->SetSprite(currency->Icon());
    if (_title) _title->SetTerm(currency->CurrencyTitle());
    for (const auto& graphic : _tinted) {
        if (graphic) graphic->SetColor(currency->Color());
    }
    InfoBubbles::VisualInfoBubbleButton::SetVisuals(GetObject(), {&currency->Visuals()});
}

void CurrencyDefinitionDisplay::ShowTitleFor(double amount) const {
    if (_title && _currency) _title->SetTerm(_currency->TitleFor(amount));
}

void CurrencyDefinitionDisplay::Describe(Engine::TypeBuilder<CurrencyDefinitionDisplay>& type) {
    type.Fields<&CurrencyDefinitionDisplay::_icon, &CurrencyDefinitionDisplay::_title, &CurrencyDefinitionDisplay::_tinted>();
}

// Resets the amount to 0 and clears the text even if the currency is the same, so SetAmount has to
// be called afterwards.
void CurrencyDisplay::SetCurrencyDefinition(ABaseCurrencyDefinition* currency) {
    if (!currency) return;
    CurrencyDefinitionDisplay::SetCurrencyDefinition(currency);
    _amount = {currency, 0};
    if (_text) _text->SetText("");
}

void CurrencyDisplay::SetAmount(const CurrencyAmount& amount) {
    if (!amount.IsDefined()) return;
    CurrencyAmount previousAmount = std::exchange(_amount, amount);
    // Calls the base version on purpose: the override in this class would set the new _amount back
    // to 0.
    if (CurrencyDefinition() != amount.Definition()) CurrencyDefinitionDisplay::SetCurrencyDefinition(amount.Definition());
    ShowTitleFor(_amount.ExactValue());
    if (_text) _text->SetText(_formatter ? _formatter->FormatValue(_amount.ExactValue()) : _amount.GetFormattedValue(_useThousandsSeparator));
    // Sent even if the amount is unchanged, and for each step while a controller counts up.
    OnCurrencyAmountChange.Dispatch(previousAmount, _amount);
}

// Makes the player wait after tapping something that has a price, and longer if the price is in
// gems. Free items need no pause, and an amount next to a reward display is a reward, not a price.
Engine::TapPause CurrencyDisplay::PauseAfterTap() const {
    bool isPrice = _amount.IsDefined() && !_amount.IsFree() && !GetComponent<Rewards::ARewardDisplay>();
    if (!isPrice) return Engine::TapPause::None;
    auto* globalData = CurrencyGlobalData::Instance();
    return globalData && _amount.Definition() == globalData->Gems.Get() ? Engine::TapPause::Long : Engine::TapPause::Short;
}

void CurrencyDisplay::Describe(Engine::TypeBuilder<CurrencyDisplay>& type) {
    type.Base<CurrencyDefinitionDisplay>();
    type.Fields<&CurrencyDisplay::_text, &CurrencyDisplay::_formatter, &CurrencyDisplay::_useThousandsSeparator>();
}

void CurrencyController::SetCurrencyDefinition(ABaseCurrencyDefinition* currency) {
    if (_currency == currency) return;
    _currency = currency;
    // A hidden controller connects later, in OnShow.
    if (IsVisible()) ConnectPocket();
}

void CurrencyController::OnShow() {
    AViewBehaviour::OnShow();
    ListenWhileShown(Localization::Locale::Changed(), {this, &CurrencyController::ConnectPocket});  // because number formats depend on the language
    ConnectPocket();
}

// Stops the count as well, because it would go on changing the display of a hidden controller.
void CurrencyController::OnHide() {
    DisconnectPocket();
    if (_counting) _counting->Kill();
    AViewBehaviour::OnHide();
}

void CurrencyController::DisconnectPocket() {
    if (!_pocket) return;
    _pocket->SignalOnCurrencyDisplayValueChange.RemoveListener({this, &CurrencyController::OnDisplayValueChanged});
    _pocket->RemoveFlyIn(*this);
    _pocket = nullptr;
}

// Connects to the pocket and shows its value at once, without counting. Disconnecting first keeps
// the listener and the fly-in target from being registered twice, since this also runs on a change
// of language.
void CurrencyController::ConnectPocket() {
    DisconnectPocket();
    auto* currencies = AGame::Service<ICurrencyManager>();
    _pocket = currencies ? currencies->GetCurrencyPocket(_currency.Get()) : nullptr;
    if (!_pocket) return;
    _pocket->SignalOnCurrencyDisplayValueChange.AddListener({this, &CurrencyController::OnDisplayValueChanged});
    _pocket->AddFlyIn(*this);
    // A running count would overwrite the amount that is set next.
    if (_counting) _counting->Kill();
    if (_display) _display->SetAmount(_pocket->DisplayAmount());
}

// Counts up after a gain and shows a loss immediately. The count starts from the number on the
// screen: if it has reached 120 on the way from 100 to 150 and 30 more arrive, it continues from
// 120 to 180.
void CurrencyController::OnDisplayValueChanged(CurrencyPocket& pocket, const CurrencyChange& change) {
    if (_counting) _counting->Kill();
    if (_display && change.ChangeDelta > 0 && _countDuration > 0) {
        auto shown = [this] { return _display->CurrentAmount().ExactValue(); };
        auto show = [this](const double& value) { _display->SetAmount(_display->CurrentAmount().CopyWithValue(value)); };
        // Uses the pocket's value, because change.CurrentValue is outdated if another listener has changed the balance again.
        _counting = &Engine::Animate<double>(shown, show, pocket.ExactDisplayValue(), _countDuration).SetTarget(_display.Get()).SetUnscaled();
    } else if (_display) {
        _display->SetAmount(pocket.DisplayAmount());
    }
    OnIntCurrencyChange.Dispatch(change);
}

Engine::Transform& CurrencyController::Target() const { return _display && _display->Icon() ? _display->Icon()->GetTransform() : GetTransform(); }

// Lets chunks fly to the counter. Returns false if nothing was sent; the update is then not
// applied, and that is left to the caller. The update must not be null.
bool CurrencyController::TryAnimate(CurrencyUpdate update, std::optional<Vector3> from, float delay) {
    auto* windows = AGame::Service<View::WindowManager>();
    int gained = CurrencyAmount(_currency.Get(), update->Change().ChangeDelta).Value();
    if (!_chunk || !windows || !windows->TopUI() || gained < 1 || !CurrencyFlight::HasRoom(windows->TopUI()->GetObject())) return false;
    // The inner max keeps the upper limit at 1 or more, because std::clamp needs a valid range and
    // the loop divides by the number of chunks.
    int chunks = std::clamp(gained, 1, std::max(1, _maxChunks));
    Vector3 start = from.value_or(windows->TransformScreenPositionToTopUI(Vector3(Engine::Screen::Size() * 0.5f, 0), true));
    CurrencyFlight flight{*_chunk, _currency, start, Target()};
    for (int i = 0; i < chunks; ++i) {
        // The first chunks carry the remainder. A gain of 10 with at most 4 chunks is split into
        // 3, 3, 2 and 2, and a gain of 3 is sent as three chunks of 1. They start 0.05 seconds
        // apart, and each callback holds its own reference to the update until the chunk lands.
        flight.Send(update, gained / chunks + (i < gained % chunks), delay + 0.05f * static_cast<float>(i),
                    {this, [this, update] { OnChunkArrived(update); }});
    }
    return true;
}

void CurrencyController::OnChunkArrived(const CurrencyUpdate& update) {
    update->ApplyToDisplayValue();
    // Chunks can land faster than a punch of 0.15 seconds takes, so the previous punch is ended
    // before the next one scales the same target.
    if (_punch) _punch->Kill(true);
    _punch = &Engine::PunchScale(Target(), Vector3(0.15f), 0.15f).SetUnscaled();
}

void CurrencyController::Describe(Engine::TypeBuilder<CurrencyController>& type) {
    using Self = CurrencyController;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_currency, &Self::_display, &Self::_chunk, &Self::_maxChunks, &Self::_countDuration>();
}

void RegenDisplay::OnShow() {
    AViewBehaviour::OnShow();
    // No countdown shows -1 seconds, so the first frame after showing writes the texts.
    _shown = {-1, 0};
}

void RegenDisplay::OnFrame() {
    auto* currencies = AGame::Service<ICurrencyManager>();
    auto* pocket = currencies && IsVisible() ? Engine::As<RegenCurrencyPocket>(currencies->GetCurrencyPocket(_currency.Get())) : nullptr;
    if (!pocket) return;
    // Rounded up, so 0.2 seconds are shown as 1, and 0 means that no increment is pending.
    std::int64_t seconds = std::chrono::ceil<std::chrono::seconds>(pocket->TimeToNext()).count();
    std::pair shown{seconds, _currency->RegenMax()};  // includes the maximum, because it can change while the remaining time stays 0
    // Runs in each frame, but formats the texts only when the visible second or the maximum has
    // changed.
    if (shown == std::exchange(_shown, shown)) return;
    if (_maximum) _maximum->SetText(fmt::format("/{}", _currency->RegenMax()));
    TimeSpan timeLeft = std::chrono::seconds(seconds);
    ShowTime(_timeLeft, timeLeft);
    // The next increment is already covered by timeLeft, so only the ones after it take a full
    // interval. With 12 of 30 and increments of 5, 18 / 5 is rounded up to 4 and 3 remain after
    // the next. If that is due in 40 seconds and the interval is 10 minutes, the pocket is full in
    // 30:40.
    double incrementsAfterNext = std::ceil((_currency->RegenMax() - pocket->ExactValue()) / _currency->RegenIncrement()) - 1;
    // At the maximum the number of increments would be -1, so a remaining time of 0 is used
    // directly.
    ShowTime(_timeToFull, seconds == 0 ? timeLeft : timeLeft + _currency->RegenInterval() * static_cast<std::int64_t>(incrementsAfterNext));
}

void RegenDisplay::ShowTime(const Engine::Ref<Engine::Text>& text, TimeSpan time) const {
    if (!text) return;
    // An empty text hides the time when there is nothing to wait for.
    if (time <= TimeSpan::zero()) return text->SetText("");
    text->SetText(_timeFormatter ? _timeFormatter->Format(time)
                                 : Utils::DateTimeHelper::ToFormattedString(time, Utils::TimeDisplayFormat::HighestTwo));
}

void RegenDisplay::Describe(Engine::TypeBuilder<RegenDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&RegenDisplay::_currency, &RegenDisplay::_maximum, &RegenDisplay::_timeLeft, &RegenDisplay::_timeToFull,
                &RegenDisplay::_timeFormatter>();
}

void PurchaseWithCurrencyButton::SetPurchaseCost(const CurrencyAmount& cost) {
    _purchaseCost = cost;
    if (_display) _display->SetAmount(cost);
}

void PurchaseWithCurrencyButton::OnShow() {
    AViewBehaviour::OnShow();
    if (_button) ListenWhileShown(_button->Clicked, {this, &PurchaseWithCurrencyButton::OnClicked});
}

// Asks only players who can pay. The others go straight to Buy, which opens the shop for them
// instead.
void PurchaseWithCurrencyButton::OnClicked() {
    auto* currencies = AGame::Service<ICurrencyManager>();
    if (_question && _questionWindow && currencies && currencies->HasEnoughCurrency(_purchaseCost)) AskAndBuy();
    else Buy();
}

// Buys nothing if the button was hidden while the player was asked, because the listeners that grant the goods may have been removed. Also buys nothing
// if the price has changed, because the player has confirmed the old one.
Engine::Task<> PurchaseWithCurrencyButton::AskAndBuy() {
    Engine::SelectableSleep sleep(_button.Get());
    // Kept to detect a change of the price while the window is open.
    CurrencyAmount price = _purchaseCost;
    _question->MainTextTerm().SetParameterValue("PRICE", std::to_string(price.Value()));
    View::WindowDetail* window = _questionWindow->OpenWindow(_question);
    if (!window) co_return;
    View::WindowReturnData answer = co_await window->WaitForClosed();
    // Null if the window was closed without an answer of this type, which counts as a no.
    const bool* isConfirmed = answer.TryCastResult<bool>();
    if (!isConfirmed || !*isConfirmed || !IsActiveAndEnabled()) co_return;
    if (_purchaseCost == price) Buy();
    else IShopping::TryShowNotSold();
}

void PurchaseWithCurrencyButton::Buy() {
    // The listeners of SignalOnPurchaseSuccess grant the goods within the deal. They return no
    // result, so the grant counts as successful once Dispatch has returned.
    auto give = [this] { return SignalOnPurchaseSuccess.Dispatch(), true; };
    std::vector<CurrencyAmount> prices{_purchaseCost};
    if (MakeDeal({.Prices = prices, .Give = give}) != DealResult::TooExpensive) return;
    // Only a lack of currency is reported as a failure, and the listeners hear of it before the
    // shop opens.
    SignalOnPurchaseFailed.Dispatch();
    IShopping::TryOpenShopForMissing(prices);
}

void PurchaseWithCurrencyButton::Describe(Engine::TypeBuilder<PurchaseWithCurrencyButton>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&PurchaseWithCurrencyButton::_purchaseCost, &PurchaseWithCurrencyButton::_button, &PurchaseWithCurrencyButton::_display,
                &PurchaseWithCurrencyButton::_questionWindow>();
    type.Field<&PurchaseWithCurrencyButton::_question>().Placeholders({"PRICE"});
}

// Destroys the items of currencies that aren't in the list and keeps the others. Items whose
// object is already gone are dropped too, and SetDisplayedCurrencies relies on this when it uses
// the remaining items without a null check.
void CurrencyOverlay::WillRequireCurrencies(const Currencies& currencies) {
    std::erase_if(_items, [&](const Engine::Ref<CurrencyController>& item) {
        if (item && std::ranges::find(currencies, item->CurrencyDefinition()) != currencies.end()) return false;
        if (item) Engine::Destroy(&item->GetObject());
        return true;
    });
}

// Reuses items where possible and puts them in the order of the list, because each one in turn
// becomes the last sibling. If A and B are shown and B and C are wanted, A is destroyed, B is kept
// and C is created behind it.
void CurrencyOverlay::SetDisplayedCurrencies(const Currencies& currencies) {
    WillRequireCurrencies(currencies);
    for (ABaseCurrencyDefinition* currency : currencies) {
        auto item = std::ranges::find(_items, currency, [](const auto& item) { return item->CurrencyDefinition(); });
        if (item == _items.end()) {
            // Uses the iterator returned by insert, because the insertion can invalidate the old
            // one.
            item = _items.insert(item, &Engine::Instantiate(*_itemTemplate, &GetObject()));
            (*item)->SetCurrencyDefinition(currency);
        }
        (*item)->GetObject().SetAsLastSibling();
    }
}

// Needed because the template is dereferenced without a check for each new item.
void CurrencyOverlay::Describe(Engine::TypeBuilder<CurrencyOverlay>& type) { type.Field<&CurrencyOverlay::_itemTemplate>().Needed(); }

}  // namespace Orvo::Currencies
