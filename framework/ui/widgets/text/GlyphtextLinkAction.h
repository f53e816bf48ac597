#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/input/Pointer.h"

namespace Orvo::Utils {

// Follows the links in the text on its object: addresses open in the browser, anything else is for subclasses.
class GlyphtextLinkAction : public Engine::Component, public Engine::IPointerClickHandler {
public:
    static void Describe(Engine::TypeBuilder<GlyphtextLinkAction>& type);

    Engine::Signal<const std::string&> OnLinkClickedEvent;  // before that, with every link
    void OnPointerClick(Engine::PointerEvent& event) override;

protected:
    virtual void HandleLinkClick(const std::string& link);

private:
    bool _openUrlInBrowser = true;
};

}  // namespace Orvo::Utils
