#pragma once

#include <span>

#include "framework/core/platform/AExternalLink.h"

namespace Orvo::Utils {

// A web page, with other pages or apps for some platforms.
class SimpleExternalLink : public AExternalLink {
public:
    struct PlatformLink {
        bool TryLink = false;
        std::string Link;
        bool TryAppLink = false;
        std::string AppLink;  // link that opens an app; tried before Link
        std::vector<std::string> Platforms;

        bool ContainsPlatform(std::string_view platform) const;
        // Try to open the link for the app, the web page, or both in this order. Return true if no other link must be tried.
        Engine::Task<bool> TryOpenAppLink() const;
        Engine::Task<bool> TryOpenLink() const;
        Engine::Task<bool> TryOpen() const;

        static void Describe(Engine::TypeBuilder<PlatformLink>& type);
    };

    static void Describe(Engine::TypeBuilder<SimpleExternalLink>& type);

    Engine::Task<> Open() override;
    void SetDefaultLink(std::string address) { _defaultLink = std::move(address); }
    const PlatformLink* TryGetPlatformLink(std::string_view platform) const;

    // Returns a description of the mistakes for designers, or "" if there are none.
    static std::string ValidateOverrides(std::span<const PlatformLink> overrides);

private:
    std::string _defaultLink;
    std::vector<PlatformLink> _platformLinkOverrides;
};

}  // namespace Orvo::Utils
