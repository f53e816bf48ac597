/*
 * Turns the designers' product list into the definitions that one store needs, and answers
 * questions about store names. GetCompleteCatalog walks the products of the global catalog and
 * asks each one for its trimmed ID and for its ID in the given store. The two arrays that decide
 * which stores are known also feed the "store" names at the end, so a new store has to be added to
 * one of them to be accepted in both places.
 */
#include "services/purchasing/ProductCatalog.h"

#include "engine/content/KnownNames.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "services/purchasing/ProductID.h"

namespace Orvo::Purchasing {

template <class Names>
static bool Contains(const Names& names, std::string_view name) {
    return std::find(names.begin(), names.end(), name) != names.end();
}

bool PurchasingUtils::IsKnownStore(std::string_view name) { return Contains(NATIVE_STORE_IDS, name) || Contains(CUSTOM_STORE_IDS, name); }

bool PurchasingUtils::IsAppleStore(std::string_view name) { return name == "AppleAppStore" || name == "MacAppStore"; }
// "XboxStore" and "fake" are built in but belong to neither array. IsKnownStore therefore returns
// false for them, and an override under either name logs a warning in GetCompleteCatalog.
bool PurchasingUtils::IsBuiltIn(std::string_view name) { return Contains(NATIVE_STORE_IDS, name) || name == "XboxStore" || name == "fake"; }

std::string CustomProductCatalogItem::ID() const { return ProductID(RawID).ID(); }

std::string CustomProductCatalogItem::GetStoreID(const std::string& store) const {
    auto found = StoreIDOverrides.find(store);
    // An empty override counts as none: with {"GooglePlay": ""} and the ID "gems", Google Play
    // gets "gems". Only the fallback is trimmed, an override is returned as it was written.
    return found == StoreIDOverrides.end() || found->second.empty() ? ID() : found->second;
}

std::vector<ProductDefinition> CustomProductCatalog::GetCompleteCatalog(const std::string& store) {
    std::vector<ProductDefinition> catalog;
    if (!HasInstance()) return catalog;
    for (const CustomProductCatalogItem& item : Instance()->Products()) {
        for (const auto& [name, id] : item.StoreIDOverrides) {
            // An unknown store only causes a warning. The product still goes into the catalog,
            // with the ID for the requested store.
            if (!PurchasingUtils::IsKnownStore(name))
                DebugLite::LogWarning(fmt::format("[CustomProductCatalog] {}: there is no store '{}'", item.ID(), name));
        }
        if (!item.ID().empty()) catalog.push_back({item.ID(), item.GetStoreID(store), item.Type});
    }
    return catalog;
}

void CustomProductCatalogItem::Describe(Engine::TypeBuilder<CustomProductCatalogItem>& type) {
    type.Field("ID", &CustomProductCatalogItem::RawID).Needed();
    type.Fields<&CustomProductCatalogItem::Type>();
    type.Field<&CustomProductCatalogItem::StoreIDOverrides>().Names("store");
    type.Field<&CustomProductCatalogItem::Gems>().AtLeast(0);
}

void CustomProductCatalog::Describe(Engine::TypeBuilder<CustomProductCatalog>& type) { type.Field<&CustomProductCatalog::_products>(); }

static const Engine::KnownNames stores("store", [](const Engine::AssetReview::Names&) {
    std::vector<std::string> names(std::begin(PurchasingUtils::NATIVE_STORE_IDS), std::end(PurchasingUtils::NATIVE_STORE_IDS));
    names.insert(names.end(), std::begin(PurchasingUtils::CUSTOM_STORE_IDS), std::end(PurchasingUtils::CUSTOM_STORE_IDS));
    return names;
});

static const Engine::NamesOf<CustomProductCatalog> products("product", [](const CustomProductCatalog& catalog) {
    std::vector<std::string> names;
    for (const CustomProductCatalogItem& item : catalog.Products()) names.push_back(item.ID());
    return names;
});

}  // namespace Orvo::Purchasing
