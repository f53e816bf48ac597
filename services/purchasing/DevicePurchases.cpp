/*
 * Keeps the records of purchases in one lazily opened file that all methods reach through Data().
 * Begin writes at once, because the record has to be on the disk before the player pays; the other
 * changes go through SaveSoon. A purchase runs from Begin, perhaps through SetWaiting, to End,
 * while the shown reward and the listed products have lifetimes of their own.
 */
#include "services/purchasing/DevicePurchases.h"

#include "engine/content/Content.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Purchasing {

// The extension isn't that of saves, because those are deleted when another account signs in.
DevicePurchases::Saved& DevicePurchases::Data() const {
    // Reading methods can get here first, which is why `_file` is mutable.
    if (!_file) {
        std::string password = Engine::Content::Settings().value("savePassword", "");
        _file = std::make_unique<Saving::JsonDocDataStorage<Saved>>(
            "purchases", Saving::AJsonDocDataStorage::Options{.password = password, .extension = "device"});
    }
    return _file->Data();
}

void DevicePurchases::SaveSoon() { Core::AGame::AddEOFCallback({this, &DevicePurchases::Save}); }

void DevicePurchases::Begin(const std::string& productId, const std::string& store) {
    // Checked before anything changes, so a refused purchase leaves no open record.
    if (Saving::AJsonDocDataStorage::WritesNothing) throw std::runtime_error("Nothing is saved until the game restarts");
    // There is one open purchase per product: beginning it in store B after store A makes IsOpen
    // false for A.
    Data().Open[productId] = store;
    Data().Listed.insert({.Store = store});  // without a product, so that the store counts as used
    Save();
}

bool DevicePurchases::SetWaiting(const std::string& productId) {
    bool isNew = Data().Waiting.insert(productId).second;
    if (isNew) SaveSoon();
    return isNew;
}

// Leaves the shown reward in place, as it may still be needed to grant the order. RemoveShown or
// SetShown deletes it.
void DevicePurchases::End(const std::string& productId) {
    Data().Waiting.erase(productId);
    if (Data().Open.erase(productId) > 0) SaveSoon();
}

bool DevicePurchases::IsOpen(const std::string& productId, const std::string& store) const {
    auto found = Data().Open.find(productId);
    return found != Data().Open.end() && found->second == store;
}

std::shared_ptr<ShownPurchase> DevicePurchases::Shown(const std::string& productId) const {
    auto found = Data().Shown.find(productId);
    return found == Data().Shown.end() ? nullptr : found->second;
}

Rewards::Reward DevicePurchases::CopyOfShownReward(const std::string& productId) const {
    std::shared_ptr<ShownPurchase> shown = Shown(productId);
    return shown && shown->RewardInstance ? shown->RewardInstance->GetCopy() : nullptr;
}

void DevicePurchases::SetShown(const std::string& productId, std::shared_ptr<ShownPurchase> shown) {
    if (shown) Data().Shown[productId] = std::move(shown);
    else Data().Shown.erase(productId);
    SaveSoon();
}

void DevicePurchases::RemoveShown(const std::string& productId, const std::shared_ptr<ShownPurchase>& shown) {
    // Compares the pointers, not the rewards, so a newer purchase with an equal reward is kept.
    // Without the null check, null would match a product that has no entry and cause a needless
    // save.
    if (shown && Shown(productId) == shown) SetShown(productId, nullptr);
}

bool DevicePurchases::IsListed(const std::string& productId, const std::string& store) const {
    // Searches the whole set, because it is sorted by store and account before product.
    return std::ranges::any_of(Data().Listed,
                               [&](const OwnedProduct& listed) { return listed.Product == productId && (store.empty() || listed.Store == store); });
}

void DevicePurchases::SetListed(const OwnedProduct& product, bool isListed) {
    // Store, account and product must all match. If two accounts own a product, removing it for
    // one leaves the other's entry, and IsListed stays true.
    bool hasChanged = isListed ? Data().Listed.insert(product).second : Data().Listed.erase(product) > 0;
    if (hasChanged) SaveSoon();
}

void ShownPurchase::Describe(Engine::TypeBuilder<ShownPurchase>& type) { type.Saved("Reward", &ShownPurchase::RewardInstance); }
void OwnedProduct::Describe(Engine::TypeBuilder<OwnedProduct>& type) {
    type.Saved<&OwnedProduct::Store, &OwnedProduct::Account, &OwnedProduct::Product>();
}

// A new field has to be cleared here and also named in Describe below to be saved.
void DevicePurchases::Saved::WriteDefaults() {
    Open.clear();
    Waiting.clear();
    Shown.clear();
    Listed.clear();
}
void DevicePurchases::Saved::Describe(Engine::TypeBuilder<Saved>& type) {
    type.Saved<&Saved::Open, &Saved::Waiting, &Saved::Shown, &Saved::Listed>();
}

}  // namespace Orvo::Purchasing
