/*
 * Opens an app through its link and falls back to the web address when OpenUrl returns false.
 */
#include "framework/core/platform/AExternalLink.h"

#include "framework/core/platform/IPlatform.h"

namespace Orvo::Utils {

Engine::Task<> AAppExternalLink::Open() {
    if (!co_await IPlatform::Current().OpenUrl(AppLink())) co_await IPlatform::Current().OpenUrl(WebAddress());
}

}  // namespace Orvo::Utils
