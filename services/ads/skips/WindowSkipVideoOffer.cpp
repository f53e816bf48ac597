#include "engine/types/Type.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowDefinition.h"
#include "services/ads/skips/CurrencySkipVideoButton.h"

namespace Orvo::Adverts {

// Opens a window before the video. If the window closes with true, the player pays the price instead. Otherwise the video starts.
class WindowSkipVideoOffer : public ASkipVideoOfferController {
public:
    static void Describe(Engine::TypeBuilder<WindowSkipVideoOffer>& type) {
        type.Field<&WindowSkipVideoOffer::_offerWindow>().Needed();
        type.Field<&WindowSkipVideoOffer::_prices>();
    }
    Engine::Task<SkipVideoOfferResult> TryShowOffer(std::vector<SkipRequestContext> options) override {
        std::vector<Currencies::CurrencyAmount> prices = _prices;
        std::optional<bool> isTaken = co_await View::AskPlayer(_offerWindow.Get());
        if (!isTaken.value_or(false) || options.empty()) co_return {.Shown = isTaken.has_value()};
        co_return {.Shown = true, .SelectedSkipRequest = SkipRequestContext{options.front().LocationID, std::move(prices)}};
    }

private:
    Engine::Ref<View::WindowDefinition> _offerWindow;
    std::vector<Currencies::CurrencyAmount> _prices;
};

}  // namespace Orvo::Adverts
