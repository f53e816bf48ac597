/*
 * Collects the advert parts attached to the same object once, at creation, for the getters to
 * return later.
 */
#include "services/ads/AAdverts.h"

#include "engine/objects/StageObject.h"

namespace Orvo::Adverts {

void AAdverts::OnCreate() {
    Component::OnCreate();
    // If two parts report the same type, the later one replaces the earlier.
    for (IFullScreenAds* part : GetObject().GetComponents<IFullScreenAds>()) _fullScreen[static_cast<std::size_t>(part->Type())] = part;
    _banner = GetObject().GetComponent<IBannerAds>();
    _offerWall = GetObject().GetComponent<IOfferWallAds>();
}

}  // namespace Orvo::Adverts
