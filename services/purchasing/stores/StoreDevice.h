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

// Information about the device for choosing a store. On a phone, the program that runs the game sets it. `./play --store NAME` simulates another
// store.
struct StoreDevice {
    static StoreDevice& Current();

    std::string Country;  // two letters; empty if unknown
    bool HasGooglePlay = true;
    bool IsInstalledFromGooglePlay = true;                       // whether the game was installed from Google Play
    std::function<Engine::Task<BillingSetup>()> ConnectBilling;  // null if the game doesn't include the billing library
    std::string WantedStore;                                     // if set, the only store that can replace the phone's own
};

// Decides whether another store replaces the phone's own.
class StoreRules {
public:
    static void Describe(Engine::TypeBuilder<StoreRules>& type);
    bool ShouldUse(std::string_view store) const;

private:
    bool _enable = true;
    bool _alwaysUse = false;
    bool _useIfGooglePlayUnavailable = true;
    bool _useIfAppNotInstalledFromGooglePlay = true;
    std::vector<std::string> _priorityCountryCodes{"RU", "CN"};        // countries in which the phone's own store is always replaced
    bool _useAsFallbackStore = false;                                  // replaces the phone's own store if that is missing
    std::vector<std::string> _fallbackCountryCodes{"BY", "KZ", "UA"};  // countries in which a missing store is always replaced
};

// Checks whether the billing service of the Play Store works. Used to find out why purchases fail.
class GooglePlayBillingUtils {
public:
    static constexpr int LibraryMissing = -2, Disconnected = -3, RuntimeFailed = -4, OtherFailure = -5;
    // Connects to the billing service. Returns 0 if it works, a positive code of the store, or one of the constants above.
    static Engine::Task<int> CheckBillingAvailability();
    static std::optional<int> CachedResult() { return _cachedResult; }

private:
    static inline std::optional<int> _cachedResult;
};

}  // namespace Orvo::Purchasing
