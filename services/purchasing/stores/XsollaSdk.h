#pragma once

#include <cstdint>
#include <stdexcept>

#include "engine/tasks/Task.h"

namespace Orvo::Purchasing {

enum class XsollaErrorCode { None = 0, Internal = 1, Unknown = 2, Unauthorized = 3, Cancelled = 4, Aborted = 5 };
class XsollaError : public std::runtime_error {
public:
    XsollaError(XsollaErrorCode code, const std::string& message) : runtime_error(message), Code(code) {}
    XsollaErrorCode Code;
};

struct XsollaProduct {
    std::string Sku, Title, Description;
    std::int64_t PriceMicros = 0;  // millionths of the currency unit
    std::string FormattedPrice, Currency;
};
struct XsollaPurchase {
    std::string Sku;
    int OrderId = 0;
    std::string TransactionId;  // ID of the transaction; if empty, OrderId identifies it
    std::string Receipt;
    int Quantity = 1;
};

// Xsolla's checkout and accounts, as offered by its SDK on a phone. The component belongs to the same object as the XsollaStore. Its tasks throw an
// XsollaError, and may never finish.
class IXsollaSdk {
public:
    virtual ~IXsollaSdk() = default;
    virtual bool HasSettings() const = 0;

    // SilentLogin signs in without a window, ShowLogin with one. Both return an access token, or an empty string if the player isn't signed in.
    virtual Engine::Task<std::string> SilentLogin() = 0;
    virtual Engine::Task<std::string> ShowLogin() = 0;
    virtual void ClearToken() = 0;

    // These functions are for the account of the access token, or for this device if the token is empty.
    virtual Engine::Task<std::vector<XsollaProduct>> GetProducts(std::string accessToken, std::vector<std::string> skus) = 0;
    virtual Engine::Task<std::vector<XsollaPurchase>> GetPurchases(std::string accessToken) = 0;  // all that aren't consumed
    virtual Engine::Task<XsollaPurchase> Purchase(std::string accessToken, std::string sku) = 0;
    virtual Engine::Task<> Consume(std::string accessToken, std::string sku, int quantity, std::string transactionId) = 0;

    // Returns whether the SDK is waiting for the player in a window of the game.
    virtual bool IsAskingPlayer() const { return false; }
};

}  // namespace Orvo::Purchasing
