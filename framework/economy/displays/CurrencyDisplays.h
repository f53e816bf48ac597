#pragma once

#include "engine/ui/Button.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Engine {
class Image;
class Text;
}  // namespace Engine
namespace Orvo::Localization {
class ABaseNumberFormatterDefinition;
class ATimeFormatter;
class LocalizeStringEvent;
}  // namespace Orvo::Localization
namespace Orvo::StateControls {
class AToggleableBehaviour;
}
namespace Orvo::View {
class ConfirmationWindowSetup;
class WindowDefinition;
}  // namespace Orvo::View

// How currencies look wherever they appear.
namespace Orvo::Currencies {

// The icon of a currency, its name, and whatever takes its colour.
class CurrencyDefinitionDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDefinitionDisplay>& type);

    ABaseCurrencyDefinition* CurrencyDefinition() const { return _currency.Get(); }
    // None changes nothing.
    virtual void SetCurrencyDefinition(ABaseCurrencyDefinition* currency);
    Engine::Image* Icon() const { return _icon.Get(); }

private:
    Engine::Ref<ABaseCurrencyDefinition> _currency;
    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Localization::LocalizeStringEvent> _title;
    std::vector<Engine::Ref<Engine::Graphic>> _tinted;
};

// An amount with its icon.
class CurrencyDisplay : public CurrencyDefinitionDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDisplay>& type);

    const CurrencyAmount& CurrentAmount() const { return _amount; }
    // One without a currency changes nothing.
    void SetAmount(const CurrencyAmount& amount);
    void SetAmount(int value) { SetAmount(_amount.CopyWithValue(value)); }
    // The icon without a number.
    void SetCurrencyDefinition(ABaseCurrencyDefinition* currency) override;

    Engine::Signal<CurrencyAmount, CurrencyAmount> OnCurrencyAmountChange;  // the amounts before and after

private:
    CurrencyAmount _amount;
    Engine::Ref<Engine::Text> _text;
    Engine::Ref<Localization::ABaseNumberFormatterDefinition> _formatter;
    bool _useThousandsSeparator = true;
};

// Shows what the player has of a currency, and counts up when something new has flown in. While it can be seen, gains of its
// currency fly to it.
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
    void Follow();
    void OnDisplayValueChanged(CurrencyPocket& pocket, const CurrencyChange& change);
    void OnChunkArrived(const CurrencyUpdate& update);
    Engine::Transform& Target() const;

    Engine::Ref<ABaseCurrencyDefinition> _currency;
    Engine::Ref<CurrencyDisplay> _display;
    Engine::Ref<Engine::StageObject> _chunk;  // template; without one nothing flies
    int _maxChunks = 8;
    float _countDuration = 0.4f;

    Engine::Ref<CurrencyPocket> _pocket;
    Engine::Ref<Engine::Tween> _counting;
    Engine::Ref<Engine::Tween> _punch;  // the last piece that arrived
};

// When the next increment of a currency comes that grows by itself, when there is as much as there can be, and how much that is.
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
    std::pair<std::int64_t, int> _shown;  // the seconds left, and the maximum
};

// Pays when it is pressed. What is sold is given by whoever hears of the success; should that fail, the price comes back.
class PurchaseWithCurrencyButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PurchaseWithCurrencyButton>& type);

    const CurrencyAmount& PurchaseCost() const { return _purchaseCost; }
    void SetPurchaseCost(const CurrencyAmount& cost);
    Engine::Button* PurchaseButton() const { return _button.Get(); }

    Engine::Signal<> SignalOnPurchaseSuccess;
    Engine::Signal<> SignalOnPurchaseFailed;  // the player has too little

protected:
    void OnShow() override;

private:
    void OnClicked();
    Engine::Task<> AskAndBuy();
    void Buy();
    void OnWalletChanged(CurrencyPocket&, const CurrencyChange&) { ShowWhetherHeCanPay(); }
    void ShowWhetherHeCanPay() const;

    CurrencyAmount _purchaseCost;
    // Asked before each purchase, if set. Its text may name {PRICE}.
    Engine::Ref<View::ConfirmationWindowSetup> _question;
    Engine::Ref<View::WindowDefinition> _questionWindow;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<CurrencyDisplay> _display;
    Engine::Ref<StateControls::AToggleableBehaviour> _canPayToggle;
};

// The counters that a window needs, above it.
class CurrencyOverlay : public Engine::Component {
public:
    using Currencies = std::vector<ABaseCurrencyDefinition*>;
    static void Describe(Engine::TypeBuilder<CurrencyOverlay>& type);

    // In this order.
    void SetDisplayedCurrencies(const Currencies& currencies);
    // Only takes away what won't be needed.
    void WillRequireCurrencies(const Currencies& currencies);

private:
    Engine::Ref<CurrencyController> _itemTemplate;
    std::vector<Engine::Ref<CurrencyController>> _items;
};

}  // namespace Orvo::Currencies
