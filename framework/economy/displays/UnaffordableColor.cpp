#include "engine/types/Type.h"
#include "engine/ui/Graphic.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/widgets/buttons/ButtonLook.h"

namespace Orvo::Currencies {

// Changes the color of the graphic on its object while the player can't pay the amount of a CurrencyDisplay. If the button that contains it looks
// unavailable, uses a brighter color, so that players see what is missing.
class UnaffordableColor : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<UnaffordableColor>& type) {
        type.Fields<&UnaffordableColor::_price, &UnaffordableColor::_color, &UnaffordableColor::_idleColor>();
    }

protected:
    void OnEnable() override {
        auto* currencies = Core::AGame::Service<ICurrencyManager>();
        if (!currencies || !_price) return;
        ListenWhileEnabled(currencies->SignalOnCurrencyChange(), {this, &UnaffordableColor::OnWalletChanged});
        ListenWhileEnabled(_price->OnCurrencyAmountChange, {this, &UnaffordableColor::OnPriceChanged});
        _button = GetObject().GetComponentInParent<CustomUI::ButtonLook>(true);
        if (_button) ListenWhileEnabled(_button->LookChanged, {this, &UnaffordableColor::Update});
        Update();
    }

private:
    void OnWalletChanged(CurrencyPocket&, const CurrencyChange&) { Update(); }
    void OnPriceChanged(CurrencyAmount, CurrencyAmount) { Update(); }
    void Update() {
        auto* graphic = GetComponent<Engine::Graphic>();
        if (!graphic) return;
        bool looksUnavailable = _button && !_button->LooksAvailable();
        if (!_affordableColor) _affordableColor = looksUnavailable ? _button->AvailableColorOf(*graphic) : graphic->GetColor();
        const CurrencyAmount& price = _price->CurrentAmount();
        auto* currencies = Core::AGame::Service<ICurrencyManager>();  // null while the game restarts
        bool canPay = !price.IsDefined() || !currencies || currencies->HasEnoughCurrency(price);
        if (looksUnavailable) graphic->SetColor(canPay ? _button->UnavailableColor() : _idleColor);
        else graphic->SetColor(canPay ? *_affordableColor : _color);
    }

    Engine::Ref<CurrencyDisplay> _price;
    Engine::Ref<CustomUI::ButtonLook> _button;
    Engine::Color _color{0.62f, 0.07f, 0.07f};      // the color while the player can't pay
    Engine::Color _idleColor{1, 0.56f, 0.52f};      // the same on a button that looks unavailable
    std::optional<Engine::Color> _affordableColor;  // the color of the graphic at the beginning
};

}  // namespace Orvo::Currencies
