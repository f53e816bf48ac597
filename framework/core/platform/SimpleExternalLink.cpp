/*
 * Opens a web address or an app, depending on the platform. Open looks for the first override that
 * lists the current platform and tries its app link, then its web link. The default link is used
 * if there is no override or if neither attempt returns true. Describe makes the fields known to
 * the type system and adds checks for overrides that contradict each other or can't have an
 * effect.
 */
#include "framework/core/platform/SimpleExternalLink.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "engine/Application.h"
#include "engine/content/KnownNames.h"
#include "engine/types/Type.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/platform/PlatformNames.h"

namespace Orvo::Utils {

using Engine::Task;

namespace {

const Engine::Described<SimpleExternalLink> described;

Task<bool> OpenUrl(std::string url) { return IPlatform::Current().OpenUrl(std::move(url)); }

}  // namespace

void SimpleExternalLink::PlatformLink::Describe(Engine::TypeBuilder<PlatformLink>& type) {
    using Self = PlatformLink;
    type.BothCapitalized<&Self::TryLink, &Self::Link, &Self::TryAppLink, &Self::AppLink>();
    type.BothCapitalized<&Self::Platforms>().field.Names("platform");
    // Reports one problem at a time: if both links lack their flag, the message is about the web
    // link.
    type.Check([](const Self& link) {
        if (!link.Link.empty() && !link.TryLink) return "The link is never opened. Add \"tryLink\": true.";
        return !link.AppLink.empty() && !link.TryAppLink ? "The app is never opened. Add \"tryAppLink\": true." : "";
    });
}

bool SimpleExternalLink::PlatformLink::ContainsPlatform(std::string_view platform) const {
    return std::ranges::find(Platforms, platform) != Platforms.end();
}

// If TryAppLink is false, && stops before OpenUrl is called. The task uses this object while it
// waits, so the caller must keep the object alive until then.
Task<bool> SimpleExternalLink::PlatformLink::TryOpenAppLink() const { co_return TryAppLink&& co_await OpenUrl(AppLink); }

// The result of OpenUrl is ignored: an enabled web link ends the search even if it couldn't be
// opened.
Task<bool> SimpleExternalLink::PlatformLink::TryOpenLink() const {
    if (TryLink) co_await OpenUrl(Link);
    co_return TryLink;
}

Task<bool> SimpleExternalLink::PlatformLink::TryOpen() const { co_return co_await TryOpenAppLink() || co_await TryOpenLink(); }

void SimpleExternalLink::Describe(Engine::TypeBuilder<SimpleExternalLink>& type) {
    type.Base<Data::AUniqueDefinition>().SaveName("SimpleExternalLink");
    type.BothCapitalized<&SimpleExternalLink::_defaultLink>().field.FormerName("_WebAddress");
    type.Field("platformOverrides", &SimpleExternalLink::_platformLinkOverrides);
    type.Saved("PlatformOverrides", &SimpleExternalLink::_platformLinkOverrides).Replace();
    type.Check([](const SimpleExternalLink& link) { return ValidateOverrides(link._platformLinkOverrides); });
}

Task<> SimpleExternalLink::Open() {
    const PlatformLink* found = TryGetPlatformLink(Engine::Application::Platform);
    // An empty PlatformLink has both flags off, so TryOpen returns false and the default link is
    // opened.
    PlatformLink link = found ? *found : PlatformLink();  // copied, since the list may be reloaded while this task waits
    if (!co_await link.TryOpen()) co_await OpenUrl(_defaultLink);
}

// The first match wins. The pointer leads into the list and is invalid once the list changes.
const SimpleExternalLink::PlatformLink* SimpleExternalLink::TryGetPlatformLink(std::string_view platform) const {
    auto found = std::ranges::find_if(_platformLinkOverrides, [&](const PlatformLink& link) { return link.ContainsPlatform(platform); });
    return found == _platformLinkOverrides.end() ? nullptr : &*found;
}

std::string SimpleExternalLink::ValidateOverrides(std::span<const PlatformLink> overrides) {
    std::set<std::string> platforms, repeated;
    for (const PlatformLink& link : overrides) {
        for (const std::string& platform : link.Platforms) {
            // insert reports false for a platform that is already in the set. The lists [A, B] and
            // [B] give "[B]", and a platform that occurs three times is still named once.
            if (!platforms.insert(platform).second) repeated.insert(platform);
        }
    }
    if (repeated.empty()) return "";
    return fmt::format("There are multiple links for the same platform: [{}]", fmt::join(repeated, ", "));
}

// The key "platform" is the one that PlatformLink::Describe passes to Names, so change both
// together.
static const Engine::KnownNames platforms("platform", [](const Engine::AssetReview::Names&) {
    return std::vector<std::string>(std::begin(PlatformNames::All), std::end(PlatformNames::All));
});

}  // namespace Orvo::Utils
