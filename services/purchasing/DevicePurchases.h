#pragma once

#include <map>
#include <set>

#include "framework/core/game/IService.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "framework/saving/ADataStorage.h"

namespace Orvo::Purchasing {

// The reward that the player was shown when a purchase began. The player gets it after paying, even if the product has changed since.
struct ShownPurchase {
    static void Describe(Engine::TypeBuilder<ShownPurchase>& type);
    ShownPurchase() = default;
    explicit ShownPurchase(Rewards::Reward reward) : RewardInstance(std::move(reward)) {}
    virtual ~ShownPurchase() = default;

    Rewards::Reward RewardInstance;
};

// A permanent product or subscription that a store has listed last for one of its accounts.
struct OwnedProduct {
    static void Describe(Engine::TypeBuilder<OwnedProduct>& type);
    auto operator<=>(const OwnedProduct&) const = default;
    std::string Store, Account, Product;
};

// Remembers which purchases have begun on this device, and what each store has listed last. This has a file of its own, because the player's save can
// be replaced at any time: by the one in the cloud, or by that of another account. Changes are written at the end of the frame.
class DevicePurchases : public Engine::Tracked, public Core::IService {
public:
    // Writes to the disk that the player is about to pay for the product in this store. Throws if that isn't possible.
    void Begin(const std::string& productId, const std::string& store);
    // Records that another person has to approve the purchase. Returns false if this was already recorded.
    bool SetWaiting(const std::string& productId);
    // Records that the purchase has a result.
    void End(const std::string& productId);
    // Returns the store of each purchase without a result, by product.
    const std::map<std::string, std::string>& Open() const { return Data().Open; }
    // Returns whether a purchase of the product in this store has no result yet.
    bool IsOpen(const std::string& productId, const std::string& store) const;
    bool IsWaiting(const std::string& productId) const { return Data().Waiting.contains(productId); }

    // Returns what the player was shown when the last purchase of the product began, or null if its order was granted or can't arrive any more.
    std::shared_ptr<ShownPurchase> Shown(const std::string& productId) const;
    Rewards::Reward CopyOfShownReward(const std::string& productId) const;  // null if there is nothing
    void SetShown(const std::string& productId, std::shared_ptr<ShownPurchase> shown);
    // Deletes `shown`, unless a newer purchase of the product has replaced it.
    void RemoveShown(const std::string& productId, const std::shared_ptr<ShownPurchase>& shown);

    // Returns whether a purchase has ever begun in the store, or the store has listed a product that the player owns.
    bool IsUsed(const std::string& store) const { return std::ranges::count(Data().Listed, store, &OwnedProduct::Store) > 0; }
    // Returns whether the last answers contain the product: those of one store, or of any store if `store` is empty.
    bool IsListed(const std::string& productId, const std::string& store = "") const;
    void SetListed(const OwnedProduct& product, bool isListed);

    // Writes all changes to the disk. Throws if that isn't possible.
    void Save() { Data().Save(); }

private:
    struct Saved : Saving::ASaveObject {
        static void Describe(Engine::TypeBuilder<Saved>& type);
        void WriteDefaults() override;
        std::map<std::string, std::string> Open;
        std::set<std::string> Waiting;  // the products in Open that another person has to approve
        std::map<std::string, std::shared_ptr<ShownPurchase>> Shown;
        std::set<OwnedProduct> Listed;
    };
    Saved& Data() const;
    void SaveSoon();

    mutable std::unique_ptr<Saving::JsonDocDataStorage<Saved>> _file;  // opened when it is first needed
};

}  // namespace Orvo::Purchasing
