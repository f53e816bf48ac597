#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "services/ads/IAds.h"
#include "services/ads/placements/MonetizationManager.h"

namespace Orvo::Adverts {
namespace {

// Shows a note in a window while closing the window would show an interstitial. It is updated in each frame, because a watched video or the end of a
// cooldown changes this while the window is open.
class InterstitialAnnouncement : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<InterstitialAnnouncement>& type) {
        type.Field<&InterstitialAnnouncement::_placementID>().Names("ad placement");
        type.Field<&InterstitialAnnouncement::_note>().Needed();
    }

protected:
    void OnFrame() override { _note->SetActive(IsInterstitialNext()); }

private:
    bool IsInterstitialNext() const {
        auto* ads = Core::AGame::Service<IAds>();
        auto* manager = Core::AGame::Service<Entities::Monetization::MonetizationManager>();
        return ads && manager && ads->IsReady(AdType::Interstitial) && manager->CanShowInterstitial() && manager->CanShowAdPlacement(_placementID);
    }

    std::string _placementID;
    Engine::Ref<Engine::StageObject> _note;
};

}  // namespace
}  // namespace Orvo::Adverts
