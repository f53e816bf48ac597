/*
 * Lists the currencies with an amount that can be changed, read from and written to the currency
 * manager at the time of use.
 */
#include "devtools/cheats/CheatList.h"

#ifdef CHEATS_ENABLED
#include "devtools/cheats/pages/Need.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"

namespace Orvo::Debugging::Cheats {

using Currencies::ICurrencyManager;

static void ListMoney(CheatList& list) {
    const auto& currencies = Currencies::CurrencyDefinitionsTranslator::Instance()->GetDefinitions();
    list.Method("Plenty of everything", [&currencies] {
        for (const auto& currency : currencies) {
            // Adds to what is there, whereas the number entries below replace the amount: 500
            // becomes 10500. Currencies that aren't saved are left out here, but still have an
            // entry below.
            if (currency->IsSaved()) Need<ICurrencyManager>().AddCurrency({currency.Get(), 10000});
        }
    });
    for (const auto& currency : currencies) {
        auto get = [currency] { return Need<ICurrencyManager>().GetCurrencyPocket(currency.Get())->ExactValue(); };
        auto set = [currency](double value) { Need<ICurrencyManager>().SetCurrency({currency.Get(), value}); };
        list.Number(currency->UniqueID(), get, set).Between(0, std::numeric_limits<int>::max()).By(100);
    }
}
static const CheatCategory money("Money", &ListMoney, "cn_coin");

}  // namespace Orvo::Debugging::Cheats
#endif
