/*
 * Keeps what is known about the device and derives from it whether another store replaces the
 * phone's own. The rules read the shared StoreDevice on each call, so its fields must be set
 * before a store is chosen. The billing check connects through a function in the same object.
 */
#include "services/purchasing/stores/StoreDevice.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringHelper.h"

namespace Orvo::Purchasing {

StoreDevice& StoreDevice::Current() {
    static StoreDevice device;
    return device;
}

static bool ContainsCountry(const std::vector<std::string>& codes, const std::string& country) {
    // Ignores spaces and case, so " ru" matches "RU". The cast is needed because std::toupper is
    // undefined for negative characters.
    auto plain = [](std::string_view text) {
        std::string letters;
        for (char letter : text) {
            if (letter != ' ') letters += static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
        }
        return letters;
    };
    // An unknown country matches nothing, not even a blank entry in the list.
    return !country.empty() && std::ranges::any_of(codes, [&](const std::string& code) { return plain(code) == plain(country); });
}

// A wanted store overrides the country and device rules, but not _enable. With the default rules,
// "RU" gives true on any device, "KZ" only if Google Play is missing or didn't install the game,
// and "DE" gives false even then.
bool StoreRules::ShouldUse(std::string_view store) const {
    const StoreDevice& device = StoreDevice::Current();
    if (!_enable) return false;
    if (!device.WantedStore.empty()) return device.WantedStore == store;
    bool isNativeStoreMissing =
        (_useIfGooglePlayUnavailable && !device.HasGooglePlay) || (_useIfAppNotInstalledFromGooglePlay && !device.IsInstalledFromGooglePlay);
    return _alwaysUse || ContainsCountry(_priorityCountryCodes, device.Country) ||
           (isNativeStoreMissing && (_useAsFallbackStore || ContainsCountry(_fallbackCountryCodes, device.Country)));
}

Engine::Task<int> GooglePlayBillingUtils::CheckBillingAvailability() {
    // This result stays if the game has no function to connect.
    BillingSetup setup{LibraryMissing, "Google Play Billing library not present."};
    if (StoreDevice::Current().ConnectBilling) {
        try {
            setup = co_await StoreDevice::Current().ConnectBilling();
            if (setup.Code > 0) setup.Message = fmt::format("Billing setup failed. Code={}, Msg={}", setup.Code, setup.Message);
        } catch (const std::exception& error) {
            setup = {OtherFailure, fmt::format("Exception: {}", error.what())};
        }
    }
    if (setup.Code != 0) DebugLite::LogWarning("[Billing] " + setup.Message);
    // Failures are remembered too, so CachedResult is null only until the first check ends.
    _cachedResult = setup.Code;
    co_return setup.Code;
}

void StoreRules::Describe(Engine::TypeBuilder<StoreRules>& type) {
    using Self = StoreRules;
    type.Field<&Self::_enable>();
    type.Field<&Self::_alwaysUse>().FormerName("alwaysUseAndroid");
    type.Fields<&Self::_useIfGooglePlayUnavailable, &Self::_useIfAppNotInstalledFromGooglePlay>();
    type.Field<&Self::_priorityCountryCodes>().FormerName("priorityCountryCodesAndroid");
    type.Field<&Self::_useAsFallbackStore>().FormerName("useAsFallbackStoreAndroid");
    type.Field<&Self::_fallbackCountryCodes>().FormerName("fallbackCountryCodesAndroid");
}

}  // namespace Orvo::Purchasing
