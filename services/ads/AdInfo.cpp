/*
 * Times an advert's visibility with the device's clock and prints its data as text. OnAdShow fixes
 * the start, and UpdateAdDuration stores the time elapsed since then.
 */
#include "services/ads/AdInfo.h"

#include "framework/core/text/Debug.h"

namespace Orvo::Adverts {

void AdInfo::OnAdShow() {
    if (!_adShowTime) _adShowTime = DateTime::UtcNow();
}

void AdInfo::UpdateAdDuration() {
    // Keeps the longest time measured, so a clock that is set back can't shorten it. Without a
    // start, the stored duration stays as it is.
    if (_adShowTime) _adDuration = std::max(GetCurrentAdDuration(), _adDuration);
}

int AdInfo::GetCurrentAdDuration() const {
    if (!_adShowTime) return -1;
    // Rounds up, so 4.2 seconds count as 5.
    auto seconds = std::chrono::ceil<std::chrono::seconds>(DateTime::UtcNow() - *_adShowTime).count();
    // Limited, because the time is wrong if the device's clock was changed.
    return static_cast<int>(std::clamp<std::int64_t>(seconds, 0, std::numeric_limits<int>::max()));
}

// The divider also follows the last entry.
std::string AdInfo::PrintInfo(std::string_view divider) const {
    std::string text;
    auto add = [&](std::string_view name, const auto& value) { text += fmt::format("{}: {}{}", name, value, divider); };
    add("AdUnitIdentifier", AdUnitIdentifier);
    add("CreativeIdentifier", CreativeIdentifier);
    add("AdFormat", AdFormat);
    add("Placement", Placement);
    add("NetworkName", NetworkName);
    add("NetworkPlacement", NetworkPlacement);
    add("Revenue", Revenue);
    add("RevenuePrecision", RevenuePrecision);
    add("AdDuration", _adDuration);
    for (const auto& [name, value] : Details) add(name, value);
    return text;
}

}  // namespace Orvo::Adverts
