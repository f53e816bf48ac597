#pragma once

#include "framework/core/platform/IPlatform.h"

namespace Orvo::Utils {

// A Linux desktop. Other programs are started directly and never through a shell, so that a link can't run commands.
class DesktopPlatform : public IPlatform {
public:
    Engine::Task<bool> OpenUrl(std::string url) override;
    bool ShowMessage(std::string_view message, bool longDuration) override;
    Engine::Task<bool> ShowNotification(std::string title, std::string text) override;
    Engine::Task<ShareOutcome> ShareText(std::string text, std::string subject, std::string mimeType) override;
    bool HasSystemFeature(std::string_view) const override { return false; }  // all features that the game asks for exist only on phones
    bool HasNetwork() const override;
    // Uses the same command line, but without LinkAtStart.
    void StartAgainAfterExit() override;

    static inline std::string LinkAtStart;  // the link with which the game was started; opening it again would surprise the player
};

}  // namespace Orvo::Utils
