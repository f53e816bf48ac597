#include "services/purchasing/stores/LocalXsollaSdk.h"

#include "engine/content/Preferences.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/saving/Crypt.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowDefinition.h"

namespace Orvo::Purchasing {

static constexpr const char* SignedIn = "LocalXsollaSignedIn";

std::string LocalXsollaSdk::MakeToken(std::string_view claims) {
    std::string payload = Saving::ToBase64(claims);
    std::ranges::replace(payload, '+', '-');
    std::ranges::replace(payload, '/', '_');
    std::erase(payload, '=');
    return "local." + payload + ".token";
}

Engine::Task<std::string> LocalXsollaSdk::SilentLogin() {
    co_await Engine::UnscaledSeconds(_answerSeconds);
    if (Engine::Preferences::GetInt(SignedIn) != 1) co_return MakeToken(R"({"type": "device", "sub": "this device"})");
    co_return MakeToken(fmt::format(R"({{"type": "xsolla_login", "username": "{}", "sub": "1"}})", _accountName));
}

Engine::Task<std::string> LocalXsollaSdk::ShowLogin() {
    if (co_await Ask(_loginWindow, {})) Engine::Preferences::SetInt(SignedIn, 1);
    co_return co_await SilentLogin();
}

void LocalXsollaSdk::ClearToken() { Engine::Preferences::Delete(SignedIn); }

// Opens the window and returns whether the player agrees. If no window is set, returns true.
Engine::Task<bool> LocalXsollaSdk::Ask(Engine::Ref<View::WindowDefinition> window, Core::Param context) {
    if (!window) co_return true;
    co_return (co_await View::AskPlayer(window.Get(), context)).value_or(false);
}

Engine::Task<std::vector<XsollaProduct>> LocalXsollaSdk::Initialize(std::string, std::vector<std::string> skus) {
    co_await Engine::UnscaledSeconds(_answerSeconds);
    _book = LocalStoreBook::Read("Xsolla");
    std::vector<XsollaProduct> products;
    for (const std::string& sku : skus) {
        const LocalStoreProduct* sold = _catalog->Find(sku, "Xsolla");
        if (sold)
            products.push_back({sku, sold->Title, sold->Description, sold->Price.Millionths(), _catalog->PriceText(*sold), _catalog->Currency()});
    }
    for (const LocalOrder& order : std::vector(_book.Orders())) Restored.Dispatch({.Sku = order.ProductId, .TransactionId = order.TransactionID});
    co_return products;
}

Engine::Task<XsollaPurchase> LocalXsollaSdk::Purchase(std::string sku) {
    const LocalStoreProduct* sold = _catalog->Find(sku, "Xsolla");
    if (!sold) throw XsollaError(XsollaErrorCode::Unknown, "There is no such product");
    StoreProduct shown{
        .Metadata = {.LocalizedTitle = sold->Title, .LocalizedDescription = sold->Description, .LocalizedPriceString = _catalog->PriceText(*sold)}};
    if (!co_await Ask(_checkout, shown)) throw XsollaError(XsollaErrorCode::Cancelled, "The player has left the checkout");
    LocalOrder order = _book.Add({.ProductId = sku});
    co_return XsollaPurchase{.Sku = sku, .TransactionId = order.TransactionID};
}

Engine::Task<> LocalXsollaSdk::Consume(std::string, int, std::string transactionId) {
    co_await Engine::UnscaledSeconds(_answerSeconds);
    if (!_book.Confirm(transactionId, ProductType::Consumable)) throw XsollaError(XsollaErrorCode::Unknown, "There is no such order");
}

void LocalXsollaSdk::Describe(Engine::TypeBuilder<LocalXsollaSdk>& type) {
    using Self = LocalXsollaSdk;
    type.Field<&Self::_catalog>().Needed();
    type.Fields<&Self::_checkout, &Self::_loginWindow, &Self::_accountName, &Self::_answerSeconds>();
}

}  // namespace Orvo::Purchasing
