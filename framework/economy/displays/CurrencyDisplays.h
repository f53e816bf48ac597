#pragma once

#include "engine/input/RepeatedTaps.h"
#include "engine/ui/Button.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"

// Displays of currencies: amounts, counters, timers and prices.
namespace Orvo::Currencies {

// Shows the icon and the title of a currency, and tints other graphics in its colour. If there is a VisualInfoBubbleButton on the same object, the
// bubble of this button explains the currency.
class CurrencyDefinitionDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDefinitionDisplay>& type);

    ABaseCurrencyDefinition* CurrencyDefinition() const { return _currency.Get(); }
    // Sets the currency that is shown. Does nothing if currency is null.
    virtual void SetCurrencyDefinition(ABaseCurrencyDefinition* currency);
    Engine::Image* Icon() const { return _icon.Get(); }

protected:
    void ShowTitleFor(double amount) const;

private:
    Engine::Ref<ABaseCurrencyDefinition> _currency;
    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Localization::LocalizeStringEvent> _title;
    std::vector<Engine::Ref<Engine::Graphic>> _tinted;
};

// Shows an amount of a currency and the icon of the currency. A button that contains an amount ignores repeated taps, so that the player doesn't pay it
// by mistake. Amounts of rewards don't count.
class CurrencyDisplay : public CurrencyDefinitionDisplay, public Engine::IRepeatedTapFilter {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDisplay>& type);

    const CurrencyAmount& CurrentAmount() const { return _amount; }
    // Shows the amount. Does nothing if it has no currency.
    void SetAmount(const CurrencyAmount& amount);
    void SetAmount(int value) { SetAmount(_amount.CopyWithValue(value)); }
    // Shows the icon without a number.
    void SetCurrencyDefinition(ABaseCurrencyDefinition* currency) override;
    Engine::TapPause PauseAfterTap() const override;

    Engine::Signal<CurrencyAmount, CurrencyAmount> OnCurrencyAmountChange;  // the old and the new amount

private:
    CurrencyAmount _amount;
    Engine::Ref<Engine::Text> _text;
    Engine::Ref<Localization::ABaseNumberFormatterDefinition> _formatter;
    bool _useThousandsSeparator = true;
};

// Shows the player's balance of a currency, and animates the number when it rises. While the counter is visible, gains of its currency fly to it.
class CurrencyController : public View::AViewBehaviour, public ICurrencyFlyIn {
public:
    static void Describe(Engine::TypeBuilder<CurrencyController>& type);

    ABaseCurrencyDefinition* CurrencyDefinition() const { return _currency.Get(); }
    void SetCurrencyDefinition(ABaseCurrencyDefinition* currency);
    Engine::Signal<CurrencyChange> OnIntCurrencyChange;

    bool TryAnimate(CurrencyUpdate update, std::optional<Engine::Vector3> from, float delay) override;

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void ConnectPocket();
    void DisconnectPocket();
    void OnDisplayValueChanged(CurrencyPocket& pocket, const CurrencyChange& change);
    void OnChunkArrived(const CurrencyUpdate& update);
    Engine::Transform& Target() const;

    Engine::Ref<ABaseCurrencyDefinition> _currency;
    Engine::Ref<CurrencyDisplay> _display;
    Engine::Ref<Engine::StageObject> _chunk;  // template of a flying piece; if null, gains aren't animated
    int _maxChunks = 8;
    float _countDuration = 0.4f;

    Engine::Ref<CurrencyPocket> _pocket;
    Engine::Ref<Engine::Tween> _counting;
    Engine::Ref<Engine::Tween> _punch;  // a short scale animation of the counter, played when a flying piece arrives
};

// Shows the time to the next increment of a regenerating currency, the time until it is full, and its maximum.
class RegenDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<RegenDisplay>& type);

protected:
    void OnShow() override;
    void OnFrame() override;

private:
    void ShowTime(const Engine::Ref<Engine::Text>& text, TimeSpan time) const;

    Engine::Ref<CurrencyDefinitionRegenInt> _currency;
    Engine::Ref<Engine::Text> _maximum;
    Engine::Ref<Engine::Text> _timeLeft;
    Engine::Ref<Engine::Text> _timeToFull;
    Engine::Ref<Localization::ATimeFormatter> _timeFormatter;
    std::pair<std::int64_t, int> _shown;  // the last displayed values: seconds to the next increment, and the maximum
};

// Takes its price when it is pressed, or opens the shop if the player can't pay. Listeners of SignalOnPurchaseSuccess grant the goods. If one of them
// throws, the price is refunded.
class PurchaseWithCurrencyButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PurchaseWithCurrencyButton>& type);

    const CurrencyAmount& PurchaseCost() const { return _purchaseCost; }
    void SetPurchaseCost(const CurrencyAmount& cost);
    Engine::Button* PurchaseButton() const { return _button.Get(); }

    Engine::Signal<> SignalOnPurchaseSuccess;
    Engine::Signal<> SignalOnPurchaseFailed;  // sent if the player can't pay, before the shop opens

protected:
    void OnShow() override;

private:
    void OnClicked();
    Engine::Task<> AskAndBuy();
    void Buy();

    CurrencyAmount _purchaseCost;
    // If this and _questionWindow are set, the player must confirm each purchase. The text of the question may contain {PRICE}.
    Engine::Ref<View::ConfirmationWindowSetup> _question;
    Engine::Ref<View::WindowDefinition> _questionWindow;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<CurrencyDisplay> _display;
};

// Shows the currency counters that the open window needs, above that window.
class CurrencyOverlay : public Engine::Component {
public:
    using Currencies = std::vector<ABaseCurrencyDefinition*>;
    static void Describe(Engine::TypeBuilder<CurrencyOverlay>& type);

    // Shows exactly these counters, in this order.
    void SetDisplayedCurrencies(const Currencies& currencies);
    // Removes the counters of all currencies that aren't in the list. Doesn't add counters for those that are.
    void WillRequireCurrencies(const Currencies& currencies);

private:
    Engine::Ref<CurrencyController> _itemTemplate;
    std::vector<Engine::Ref<CurrencyController>> _items;
};

}  // namespace Orvo::Currencies
