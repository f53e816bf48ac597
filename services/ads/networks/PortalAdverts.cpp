#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "services/ads/networks/NetworkAdverts.h"

namespace Orvo::Adverts {

// The adapter for networks that define no IDs for ad units, such as IronSource and portals for browser games. The game generates one ID for each
// supported format.
class PortalAdverts : public ANetworkAdverts {
public:
    static void Describe(Engine::TypeBuilder<PortalAdverts>& type) {
        type.Base<ANetworkAdverts>();
        type.Field<&PortalAdverts::_formats>();
    }

    std::string UnitID(AdFormat format) const override {
        return std::ranges::count(_formats, format) > 0 ? fmt::format("{}-{}", GetObject().Name(), Engine::EnumText(format)) : "";
    }

private:
    std::vector<AdFormat> _formats{AdFormat::Interstitial, AdFormat::Rewarded};
};

}  // namespace Orvo::Adverts
