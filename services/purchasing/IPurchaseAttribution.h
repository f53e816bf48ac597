#pragma once

#include "framework/core/game/IService.h"
#include "services/purchasing/StoreOrder.h"

namespace Orvo::Purchasing {

// Wants to know of each purchase that was made on this device, so that an advertisement can be told from another by the players that it has
// brought. What was restored doesn't count.
class IPurchaseAttribution : public Core::IService {
public:
    virtual void OnPurchase(const StoreProduct& product, const StoreOrder& order) = 0;
};

}  // namespace Orvo::Purchasing
