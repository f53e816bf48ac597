#pragma once

#include "framework/core/platform/IPlatform.h"

// What the device shows in its own way, outside the game's interface. What fails there is logged and ends there.
namespace Orvo::Utils {

class AndroidToast {
public:
    // False when the message can't be shown.
    static bool ShowMessage(std::string_view message, bool longDuration = false);
};

class NativeShare {
public:
    static Engine::Task<ShareOutcome> ShareText(std::string_view text, std::string_view subject = "TextShare", bool asJson = false);
};

}  // namespace Orvo::Utils
