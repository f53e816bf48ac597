#pragma once

#include "services/purchasing/LocalStore.h"
#include "services/purchasing/stores/XsollaSdk.h"

namespace Orvo::Purchasing {

// Simulates the SDK on a computer. Asks the player in the local store's window, charges nothing, and has a single account.
class LocalXsollaSdk : public Engine::Component, public IXsollaSdk {
public:
    static void Describe(Engine::TypeBuilder<LocalXsollaSdk>& type);
    static std::string MakeToken(std::string_view claims);

    bool HasSettings() const override { return static_cast<bool>(_catalog); }
    Engine::Task<std::string> SilentLogin() override;
    Engine::Task<std::string> ShowLogin() override;
    void ClearToken() override;
    Engine::Task<std::vector<XsollaProduct>> Initialize(std::string accessToken, std::vector<std::string> skus) override;
    Engine::Task<XsollaPurchase> Purchase(std::string sku) override;
    Engine::Task<> Consume(std::string sku, int quantity, std::string transactionId) override;

private:
    static Engine::Task<bool> Ask(Engine::Ref<View::WindowDefinition> window, Core::Param context);

    Engine::Ref<LocalStoreCatalog> _catalog;
    Engine::Ref<View::WindowDefinition> _checkout;
    Engine::Ref<View::WindowDefinition> _loginWindow;
    std::string _accountName = "Watchman";
    float _answerSeconds = 0;
    LocalStoreBook _book;
};

}  // namespace Orvo::Purchasing
