#pragma once

#include "engine/objects/Component.h"
#include "framework/core/platform/AExternalLink.h"

namespace Orvo::Utils {

// Sits on a button and opens a link.
class ExternalLinkButton : public Engine::Component {
public:
    Engine::Ref<AExternalLink> ExternalLinkDefinition;

    static void Describe(Engine::TypeBuilder<ExternalLinkButton>& type);

protected:
    void OnCreate() override;

private:
    void OnClick() { ExternalLinkDefinition->Open(); }
};

// The same for an address written on the button itself.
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
