#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/input/Pointer.h"

namespace Orvo::Utils {

// Handles clicks on links in the text on its object. URLs are opened in the browser, all other links are for subclasses.
class GlyphtextLinkAction : public Engine::Component, public Engine::IPointerClickHandler {
public:
    static void Describe(Engine::TypeBuilder<GlyphtextLinkAction>& type);

    Engine::Signal<const std::string&> OnLinkClickedEvent;  // sent first, for every link
    void OnPointerClick(Engine::PointerEvent& event) override;

protected:
    virtual void HandleLinkClick(const std::string& link);

private:
    bool _openUrlInBrowser = true;
};

}  // namespace Orvo::Utils
