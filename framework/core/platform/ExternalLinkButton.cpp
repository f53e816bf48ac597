/*
 * Turns clicks on a button into opened links. Both components get or add the button in OnCreate
 * and subscribe OnClick to it. ExternalLinkButton leaves the opening to its link definition, while
 * OpenWebsiteButton picks one of three addresses by platform and hands it to IPlatform.
 */
#include "framework/core/platform/ExternalLinkButton.h"

#include "engine/Application.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/platform/PlatformNames.h"

namespace Orvo::Utils {

using Engine::Application;

namespace {
const Engine::Described<ExternalLinkButton> describedLinkButton;
const Engine::Described<OpenWebsiteButton> describedWebsiteButton;
}  // namespace

void ExternalLinkButton::Describe(Engine::TypeBuilder<ExternalLinkButton>& type) {
    type.Field("link", &ExternalLinkButton::ExternalLinkDefinition).Needed("The button opens nothing. Set a link, such as data/links/store.");
}

void ExternalLinkButton::OnCreate() { GetObject().GetOrAddComponent<Engine::Button>().Clicked.AddListener({this, &ExternalLinkButton::OnClick}); }

void OpenWebsiteButton::Describe(Engine::TypeBuilder<OpenWebsiteButton>& type) {
    type.Field("androidUrl", &OpenWebsiteButton::AndroidURL).FormerName("AndroidURL");
    type.Field("iosUrl", &OpenWebsiteButton::IosURL).FormerName("IosURL");
    type.Field("standaloneUrl", &OpenWebsiteButton::StandaloneURL);
}

// Every platform other than Android and iOS gets StandaloneURL, including the web. An empty
// AndroidURL or IosURL is returned as it is and not replaced by StandaloneURL.
const std::string& OpenWebsiteButton::GetURL() const {
    if (Application::Platform == PlatformNames::Android) return AndroidURL;
    return Application::Platform == PlatformNames::Ios ? IosURL : StandaloneURL;
}

void OpenWebsiteButton::OnCreate() { GetObject().GetOrAddComponent<Engine::Button>().Clicked.AddListener({this, &OpenWebsiteButton::OnClick}); }

void OpenWebsiteButton::OnClick() {
    // Without an address for this platform, a click does nothing. The task isn't awaited, so its
    // result is ignored here.
    if (!GetURL().empty()) IPlatform::Current().OpenUrl(GetURL());
}

}  // namespace Orvo::Utils
