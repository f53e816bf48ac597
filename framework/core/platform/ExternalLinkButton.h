#pragma once

#include "engine/objects/Component.h"
#include "framework/core/platform/AExternalLink.h"

namespace Orvo::Utils {

// Opens a link when the button on the same object is clicked.
class ExternalLinkButton : public Engine::Component {
public:
    Engine::Ref<AExternalLink> ExternalLinkDefinition;

    static void Describe(Engine::TypeBuilder<ExternalLinkButton>& type);

protected:
    void OnCreate() override;

private:
    void OnClick() { ExternalLinkDefinition->Open(); }
};

// Opens a web page when the button on the same object is clicked. The address depends on the platform.
class OpenWebsiteButton : public Engine::Component {
public:
    std::string AndroidURL;
    std::string IosURL;
    std::string StandaloneURL;

    static void Describe(Engine::TypeBuilder<OpenWebsiteButton>& type);

    const std::string& GetURL() const;

protected:
    void OnCreate() override;

private:
    void OnClick();
};

}  // namespace Orvo::Utils
