#pragma once

#include "framework/core/platform/IPlatform.h"

// Native messages and dialogs of the device. Errors are logged and not passed on.
namespace Orvo::Utils {

namespace AndroidToast {

// Shows a short message over all apps. Returns false if that isn't possible.
bool ShowMessage(std::string_view message, bool longDuration = false);

}  // namespace AndroidToast

namespace NativeShare {

Engine::Task<ShareOutcome> ShareText(std::string_view text, std::string_view subject = "TextShare", bool asJson = false);

}  // namespace NativeShare

}  // namespace Orvo::Utils
