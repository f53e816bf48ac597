#pragma once

#include "framework/saving/GlobalData.h"
#include "services/purchasing/StoreOrder.h"

namespace Orvo::Purchasing {

// The names of stores.
class PurchasingUtils {
public:
    static constexpr std::array NATIVE_STORE_IDS = {"AppleAppStore", "GooglePlay", "MacAppStore", "PaymentProvider"};
    static constexpr std::array CUSTOM_STORE_IDS = {"Xsolla", "XsollaStore", "Nutaku"};
    static bool IsKnownStore(std::string_view name);
    // One that tells by itself of each order that waits; from others the game has to collect them.
    static bool IsBuiltIn(std::string_view name);
    static bool IsApples(std::string_view name);
};

// A product, and what the stores call it where that is another name.
struct CustomProductCatalogItem {
    static void Describe(Engine::TypeBuilder<CustomProductCatalogItem>& type);
    std::string ID() const;
    std::string GetStoreID(const std::string& store) const;

    std::string RawID;
    ProductType Type = ProductType::Consumable;
    std::map<std::string, std::string> StoreIDOverrides;
};

// Everything that the game sells for real money. Its prices are the stores' business.
class CustomProductCatalog : public Data::AGlobalDataObject<CustomProductCatalog> {
public:
    static void Describe(Engine::TypeBuilder<CustomProductCatalog>& type);
    // As one store is asked for it. What has no name is left out.
    static std::vector<ProductDefinition> GetCompleteCatalog(const std::string& store);

    const std::vector<CustomProductCatalogItem>& Products() const { return _products; }

private:
    std::vector<CustomProductCatalogItem> _products;
};

}  // namespace Orvo::Purchasing
