#pragma once

#include "framework/core/platform/IPlatform.h"

// Native messages and dialogs of the device. Errors are logged and not passed on.
namespace Orvo::Utils {

class AndroidToast {
public:
    // Shows a short message over all apps. Returns false if that isn't possible.
    static bool ShowMessage(std::string_view message, bool longDuration = false);
};

class NativeShare {
public:
    static Engine::Task<ShareOutcome> ShareText(std::string_view text, std::string_view subject = "TextShare", bool asJson = false);
};

}  // namespace Orvo::Utils
