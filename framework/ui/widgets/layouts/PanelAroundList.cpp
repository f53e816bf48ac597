#include "engine/Screen.h"
#include "engine/types/Type.h"
#include "engine/ui/ScrollRect.h"

namespace Orvo::CustomUI {

using namespace Engine;

// Adapts the height of a panel to the content of the scroll list on its object. The panel never exceeds the safe area of the screen.
class PanelAroundList : public Engine::Component {
public:
    static void Describe(TypeBuilder<PanelAroundList>& type) {
        type.Fields<&PanelAroundList::_panel, &PanelAroundList::_minHeight, &PanelAroundList::_margin>();
    }

protected:
    void OnLateFrame() override {
        auto* list = GetComponent<ScrollRect>();
        if (!list || !list->Content() || !_panel || !_panel->GetObject().Parent()) return;
        float height = _panel->Size().y;
        float heightAroundList = height - list->Viewport().Size().y;
        float safeFraction = Screen::SafeArea().size.y / Screen::Size().y;
        float maxHeight = RectTransform::Of(*_panel->GetObject().Parent()).Size().y * safeFraction - 2 * _margin;
        float newHeight = std::min(heightAroundList + std::max(list->Content()->Size().y, _minHeight), maxHeight);
        if (std::abs(newHeight - height) > 0.5f) _panel->SetSizeAlong(Axis::Vertical, newHeight);
    }

private:
    Engine::Ref<Engine::RectTransform> _panel;
    float _minHeight = 320;  // the minimum height of the list
    float _margin = 60;      // the minimum distance above and below the panel
};

}  // namespace Orvo::CustomUI
