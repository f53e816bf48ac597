/*
 * Passes links from SingularManager on to the deep link system, whether they arrive before or
 * after this adapter starts.
 */
#include "engine/types/Type.h"
#include "services/attribution/SingularManager.h"
#include "services/deeplinks/ADeepLinkAdapter.h"

namespace Orvo::External::Singular {

// Follows the link of the advert that led the player to the game.
class SingularDeepLinkAdapter : public DeepLinking::AServiceDeepLinkAdapter<SingularManager> {
public:
    std::string_view DisplayName() const override { return "Singular Deep Link"; }

protected:
    void Initialize(SingularManager& manager) override {
        _subscriptions.Listen(manager.LinkResolvedSignal, {this, &SingularDeepLinkAdapter::OnLink});
        // Fetches a link that came before the subscription, whose signal was missed.
        OnLink();
    }

private:
    void OnLink() {
        // Taking the link also clears it, so it is followed only once.
        DeepLinking::LinkData link = Core::AGame::The<SingularManager>().TakeLink();
        if (!link.empty()) DeepLinkReceived.Dispatch(link);
    }
};
static const Engine::Described<SingularDeepLinkAdapter> described;

}  // namespace Orvo::External::Singular
