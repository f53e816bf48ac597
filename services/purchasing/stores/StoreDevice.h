#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Fwd.h"
#include "engine/tasks/Task.h"

namespace Orvo::Purchasing {

// The result of connecting to the Play Store's billing. Code is 0 if it is ready. Otherwise it is the store's code, or a constant of
// GooglePlayBillingUtils.
struct BillingSetup {
    int Code = 0;
    std::string Message;
};

// Information about the device for choosing a store. A phone's host sets it. `./play --store NAME` simulates another store.
struct StoreDevice {
    static StoreDevice& Current();

    std::string Country;  // two letters; empty if unknown
    bool HasGooglePlay = true;
    bool IsInstalledFromGooglePlay = true;                       // refers to the game itself
    std::function<Engine::Task<BillingSetup>()> ConnectBilling;  // null if the game doesn't include the billing library
    std::string WantedStore;                                     // overrides all rules
};

// Decides whether another store replaces the phone's own.
class StoreRules {
public:
    static void Describe(Engine::TypeBuilder<StoreRules>& type);
    bool Choose(std::string_view store) const;

private:
    bool _enable = true;
    bool _alwaysUse = false;
    bool _useIfGooglePlayUnavailable = true;
    bool _useIfAppNotInstalledFromGooglePlay = true;
    std::vector<std::string> _priorityCountryCodes{"RU", "CN"};        // always use the store here
    bool _useAsFallbackStore = false;                                  // use the store if the phone's own one is missing
    std::vector<std::string> _fallbackCountryCodes{"BY", "KZ", "UA"};  // the same, but only in these countries
};

// Checks whether the Play Store's billing works, to explain why purchases fail.
class GooglePlayBillingUtils {
public:
    static constexpr int LibraryMissing = -2, Disconnected = -3, RuntimeFailed = -4, OtherFailure = -5;
    // Checks again with each call.
    static Engine::Task<int> CheckBillingAvailability();
    static std::optional<int> CachedResult() { return _cachedResult; }

private:
    static inline std::optional<int> _cachedResult;
};

}  // namespace Orvo::Purchasing
