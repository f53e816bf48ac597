#pragma once

#include "engine/ui/CanvasGroup.h"
#include "framework/ui/window/BaseWindowController.h"

namespace Orvo::View {

// Makes a window invisible until this HiddenWindow is destroyed. Used while the blurred background of the window is rendered, because the window must
// not be visible in its own background.
class HiddenWindow {
public:
    explicit HiddenWindow(const Engine::StageObject& part) {
        auto* window = part.GetComponentInParent<BaseWindowController>(true);
        _group = window ? window->GetComponent<Engine::CanvasGroup>() : nullptr;
        if (!_group) return;
        _alpha = _group->Alpha();
        _group->SetAlpha(0);
    }
    ~HiddenWindow() {
        if (_group) _group->SetAlpha(_alpha);
    }
    HiddenWindow(const HiddenWindow&) = delete;

private:
    Engine::Ref<Engine::CanvasGroup> _group;
    float _alpha = 1;
};

}  // namespace Orvo::View
