#pragma once

#include "framework/saving/GlobalData.h"
#include "services/purchasing/StoreOrder.h"

namespace Orvo::Purchasing {

// Helper functions for names of stores.
namespace PurchasingUtils {

inline constexpr std::array NATIVE_STORE_IDS = {"AppleAppStore", "GooglePlay", "MacAppStore", "PaymentProvider"};
inline constexpr std::array CUSTOM_STORE_IDS = {"Xsolla", "XsollaStore", "Nutaku"};
bool IsKnownStore(std::string_view name);
// Returns whether the store reports each pending order itself. For others the game must process the fetched orders.
bool IsBuiltIn(std::string_view name);
bool IsAppleStore(std::string_view name);

}  // namespace PurchasingUtils

// A product with its IDs in different stores.
struct CustomProductCatalogItem {
    static void Describe(Engine::TypeBuilder<CustomProductCatalogItem>& type);
    std::string ID() const;
    std::string GetStoreID(const std::string& store) const;

    std::string RawID;
    ProductType Type = ProductType::Consumable;
    std::map<std::string, std::string> StoreIDOverrides;
    int Gems = 0;  // contained in one purchase; the server (backend/) uses this number to check receipts
};

// All products that are sold for real money. The stores define their prices.
class CustomProductCatalog : public Data::AGlobalDataObject<CustomProductCatalog> {
public:
    static void Describe(Engine::TypeBuilder<CustomProductCatalog>& type);
    // Returns the products for a store. Products without an ID are left out.
    static std::vector<ProductDefinition> GetCompleteCatalog(const std::string& store);

    const std::vector<CustomProductCatalogItem>& Products() const { return _products; }

private:
    std::vector<CustomProductCatalogItem> _products;
};

}  // namespace Orvo::Purchasing
