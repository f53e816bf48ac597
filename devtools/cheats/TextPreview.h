#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/Component.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Orvo::Debugging::Cheats {

// Switches between lines of any length and lines that are wrapped at the width of the page.
class HorizontalExpandToggle : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HorizontalExpandToggle>& type);
    bool ExpandEnabled() const { return _expandEnabled; }
    void SetExpandState(bool state);

protected:
    void OnCreate() override;
    void OnStart() override { SetExpandState(_expandEnabled); }

private:
    void Toggle() { SetExpandState(!_expandEnabled); }
    Engine::Ref<Engine::ContentSizeFitter> _contentSizeFitter;
    Engine::Ref<Engine::Button> _toggleButton;
    Engine::Ref<StateControls::AToggleableBehaviour> _toggle;
    bool _expandEnabled = false;
};

// Shows a long text, which can be copied. The close button dispatches OnCloseEvent. The code that has opened the window must then remove it.
class TextPreviewPopupController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TextPreviewPopupController>& type);
    // Shows a text and its title. If text is empty, the current text is kept.
    void ShowText(const std::string& text, const std::string& titleText, bool allowHorizontalExpand);
    Engine::Signal<> OnCloseEvent;

protected:
    void OnCreate() override;

private:
    void Copy();
    void Close() { OnCloseEvent.Dispatch(); }
    Engine::Ref<Engine::Button> _closeButton;
    Engine::Ref<Engine::Button> _copyButton;
    Engine::Ref<HorizontalExpandToggle> _horizontalExpandToggle;
    Engine::Ref<Engine::Text> _titleText;
    Engine::Ref<Engine::Text> _mainText;
};

}  // namespace Orvo::Debugging::Cheats
