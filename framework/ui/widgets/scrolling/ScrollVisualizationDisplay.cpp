#include "framework/ui/widgets/scrolling/ScrollVisualizationDisplay.h"

#include "engine/types/Type.h"

namespace Orvo::CustomUI {

void ScrollVisualizationDisplay::OnLateFrame() {
    constexpr float Margin = 0.05f;
    const Engine::RectTransform* content = _scrollRect ? _scrollRect->Content() : nullptr;
    if (!content) return;
    auto axis = _scrollRect->Scrolls(Engine::Axis::Vertical) ? Engine::Axis::Vertical : Engine::Axis::Horizontal;
    int along = static_cast<int>(axis);
    bool isLonger = content->Size()[along] > _scrollRect->Viewport().Size()[along];
    float position = _scrollRect->NormalizedPosition(axis);
    auto show = [isLonger](const Engine::Ref<Engine::StageObject>& sign, bool hasMore) {
        if (sign && sign->IsActive() != (isLonger && hasMore)) sign->SetActive(isLonger && hasMore);
    };
    show(_beginningScrollIndicator, position <= 1 - Margin);
    show(_endScrollIndicator, position > Margin);
}

void ScrollVisualizationDisplay::Describe(Engine::TypeBuilder<ScrollVisualizationDisplay>& type) {
    type.Field<&ScrollVisualizationDisplay::_scrollRect>().Needed();
    type.Fields<&ScrollVisualizationDisplay::_beginningScrollIndicator, &ScrollVisualizationDisplay::_endScrollIndicator>();
}

}  // namespace Orvo::CustomUI
