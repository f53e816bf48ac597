#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "services/purchasing/APurchaseListener.h"

namespace Orvo::Purchasing {

// Grants the products of the Nutaku portal: a starter pack, and a product that replaces video ads, which the portal doesn't have.
class NutakuPurchaseListener : public APurchaseListener {
public:
    static constexpr std::string_view StarterPackID = "starter_pack_id", FakeAdPurchaseID = "fake_ad_purchase_id";
    static void Describe(Engine::TypeBuilder<NutakuPurchaseListener>& type) {
        type.Fields<&NutakuPurchaseListener::_starterPack, &NutakuPurchaseListener::_fakeAd>();
    }

    bool IsListeningToId(const std::string& id) const override { return id == StarterPackID || id == FakeAdPurchaseID; }
    void OnPurchaseInitiated(const std::string&) override {}
    void OnPurchaseFailed(const StoreProduct&, PurchaseFailureReason) override {}

    // Combines all units into one reward, so that the player gets either all of them or none.
    bool ProcessPurchase(const StoreProduct& product, int quantity) override {
        const auto& generator = product.Definition.Id == StarterPackID ? _starterPack : _fakeAd;
        auto* claimer = Core::AGame::Service<Rewards::IGlobalRewardClaimer>();
        Rewards::RewardList units = generator ? generator->GenerateRewards(std::max(1, quantity), true) : Rewards::RewardList();
        if (!claimer || units.empty()) {
            LogPurchase(Engine::LogLevel::Error, "[NutakuPurchaseListener] Failed to generate reward for product: " + product.Definition.Id);
            return false;
        }
        return claimer->TryClaim(Rewards::RewardUtils::FromList(std::move(units)), std::make_shared<Rewards::OpenWindowClaimMetaData>());
    }

private:
    Engine::Ref<Rewards::ARewardGenerator> _starterPack, _fakeAd;
};

}  // namespace Orvo::Purchasing
