#include "framework/ui/widgets/layouts/PanelAroundList.h"

#include "engine/Screen.h"
#include "engine/types/Type.h"
#include "engine/ui/ScrollRect.h"

namespace Orvo::CustomUI {

using namespace Engine;

void PanelAroundList::OnLateFrame() {
    auto* list = GetComponent<ScrollRect>();
    if (!list || !list->Content() || !_panel || !_panel->GetObject().Parent()) return;
    float height = _panel->Size().y;
    float heightAroundList = height - list->Viewport().Size().y;
    float safePart = Screen::SafeArea().size.y / Screen::Size().y;
    float room = RectTransform::Of(*_panel->GetObject().Parent()).Size().y * safePart - 2 * _margin;
    float newHeight = std::min(heightAroundList + std::max(list->Content()->Size().y, _minHeight), room);
    if (std::abs(newHeight - height) > 0.5f) _panel->SetSizeAlong(Axis::Vertical, newHeight);
}

void PanelAroundList::Describe(TypeBuilder<PanelAroundList>& type) {
    type.Fields<&PanelAroundList::_panel, &PanelAroundList::_minHeight, &PanelAroundList::_margin>();
}

}  // namespace Orvo::CustomUI
