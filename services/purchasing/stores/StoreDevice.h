#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/tasks/Task.h"
#include "engine/types/TypeFwd.h"

namespace Orvo::Purchasing {

// How setting up the billing of the Play Store has ended: 0 when it is ready, else its code or one of GooglePlayBillingUtils.
struct BillingSetup {
    int Code = 0;
    std::string Message;
};

// What those who choose a store want to know of a phone; its host fills it in. This computer has a store of its own kind, unless somebody wants
// to see another at work: `./play --store NAME`.
struct StoreDevice {
    static StoreDevice& Current();

    std::string Country;                                         // two letters; empty where nobody can tell
    bool HasGooglePlay = true;
    bool IsInstalledFromGooglePlay = true;                       // the game itself
    std::function<Engine::Task<BillingSetup>()> ConnectBilling;  // none where the game comes without that library
    std::string WantedStore;                                     // goes before all rules
};

// When another store takes the place of the phone's own.
class StoreRules {
public:
    static void Describe(Engine::TypeBuilder<StoreRules>& type);
    bool Choose(std::string_view store) const;

private:
    bool _enable = true;
    bool _alwaysUse = false;
    bool _useIfGooglePlayUnavailable = true;
    bool _useIfAppNotInstalledFromGooglePlay = true;
    std::vector<std::string> _priorityCountryCodes{"RU", "CN"};        // always there
    bool _useAsFallbackStore = false;                                  // wherever the phone's own store is missing
    std::vector<std::string> _fallbackCountryCodes{"BY", "KZ", "UA"};  // the same, in these countries alone
};

// Finds out whether the billing of the Play Store works here, for who has to explain why nothing can be bought.
class GooglePlayBillingUtils {
public:
    static constexpr int LibraryMissing = -2, Disconnected = -3, RuntimeFailed = -4, OtherFailure = -5;
    // Tries it anew each time.
    static Engine::Task<int> CheckBillingAvailability();
    static std::optional<int> CachedResult() { return _cachedResult; }

private:
    static inline std::optional<int> _cachedResult;
};

}  // namespace Orvo::Purchasing
