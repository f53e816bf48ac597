#pragma once

#include "services/purchasing/IAPLogger.h"
#include "services/purchasing/StoreController.h"

namespace Orvo::Purchasing {

// Returns the store that sells to this player: the phone's own, or one that replaces it for this session. Stores and their providers are
// components of the owner's object. A provider that doesn't answer within `timeout` seconds is skipped.
Engine::Task<Engine::Ref<IStoreController>> ChooseStore(Engine::Component& owner, float timeout, PurchaseLog& log);

}  // namespace Orvo::Purchasing
