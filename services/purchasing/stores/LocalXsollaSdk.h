#pragma once

#include "services/purchasing/LocalStore.h"
#include "services/purchasing/stores/XsollaSdk.h"

namespace Orvo::Purchasing {

// Stands in for the SDK on a computer: it asks the player in the window of the local store, charges nothing, and knows one account.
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
