#pragma once

#include "services/purchasing/SimulatedStore.h"
#include "services/purchasing/stores/XsollaSdk.h"

namespace Orvo::Purchasing {

// Simulates the SDK on a computer. It has a single account.
class LocalXsollaSdk : public ASimulatedStore, public IXsollaSdk {
public:
    static void Describe(Engine::TypeBuilder<LocalXsollaSdk>& type);
    static std::string MakeToken(std::string_view claims);
    // Returns the purchases of the account, or of this device if the token is empty.
    static LocalStoreBook Book(const std::string& accessToken) { return LocalStoreBook::Read(accessToken.empty() ? "Xsolla" : "XsollaAccount"); }

    bool HasSettings() const override { return HasCatalog(); }
    Engine::Task<std::string> SilentLogin() override;
    Engine::Task<std::string> ShowLogin() override;
    void ClearToken() override;
    Engine::Task<std::vector<XsollaProduct>> GetProducts(std::string accessToken, std::vector<std::string> skus) override;
    Engine::Task<std::vector<XsollaPurchase>> GetPurchases(std::string accessToken) override;
    Engine::Task<XsollaPurchase> Purchase(std::string accessToken, std::string sku) override;
    Engine::Task<> Consume(std::string accessToken, std::string sku, int quantity, std::string transactionId) override;
    bool IsAskingPlayer() const override { return IsAsking(); }

private:
    Engine::Ref<View::WindowDefinition> _loginWindow;
    std::string _accountName = "Watchman";
};

}  // namespace Orvo::Purchasing
