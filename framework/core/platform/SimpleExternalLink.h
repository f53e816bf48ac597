#pragma once

#include <span>

#include "framework/core/platform/AExternalLink.h"

namespace Orvo::Utils {

// A page that may be another one, or an app, on some platforms.
class SimpleExternalLink : public AExternalLink {
public:
    struct PlatformLink {
        bool TryLink = false;
        std::string Link;
        bool TryAppLink = false;
        std::string AppLink;  // goes first
        std::vector<std::string> Platforms;

        bool ContainsPlatform(std::string_view platform) const;
        // Each tells whether something was opened.
        Engine::Task<bool> TryOpenAppLink() const;
        Engine::Task<bool> TryOpenLink() const;
        Engine::Task<bool> TryOpen() const;

        static void Describe(Engine::TypeBuilder<PlatformLink>& type);
    };

    static void Describe(Engine::TypeBuilder<SimpleExternalLink>& type);

    Engine::Task<> Open() override;
    void SetDefaultLink(std::string address) { _defaultLink = std::move(address); }
    const PlatformLink* TryGetPlatformLink(std::string_view platform) const;

    // What is wrong with them, for their designer; nothing when all is well.
    static std::string ValidateOverrides(std::span<const PlatformLink> overrides);

private:
    std::string _defaultLink;
    std::vector<PlatformLink> _platformLinkOverrides;
};

}  // namespace Orvo::Utils
