/*
 * Checks each frame how much of the list is hidden beyond either end and switches the two
 * indicators accordingly. The hidden length is split by the normalized scroll position, so nothing
 * has to be reported when the content or the view changes size.
 */
#include "framework/ui/widgets/scrolling/ScrollVisualizationDisplay.h"

#include "engine/types/Type.h"

namespace Orvo::CustomUI {

void ScrollVisualizationDisplay::OnLateFrame() {
    constexpr float Margin = 20;  // a shorter rest of the list, in units, needs no indicator
    const Engine::RectTransform* content = _scrollRect ? _scrollRect->Content() : nullptr;
    if (!content) return;
    auto axis = _scrollRect->Scrolls(Engine::Axis::Vertical) ? Engine::Axis::Vertical : Engine::Axis::Horizontal;
    int along = static_cast<int>(axis);
    // Negative if the content is shorter than the view; both products below then stay under the
    // margin and both indicators are off.
    float hiddenSize = content->Size()[along] - _scrollRect->Viewport().Size()[along];
    float position = std::clamp(_scrollRect->NormalizedPosition(axis), 0.f, 1.f);
    auto show = [](const Engine::Ref<Engine::StageObject>& indicator, bool hasMore) {
        if (indicator && indicator->IsActive() != hasMore) indicator->SetActive(hasMore);
    };
    // With 100 units hidden and a position of 0.9, this side has 10 left and shows nothing, while
    // the other has 90 and shows its indicator.
    show(_beginningScrollIndicator, hiddenSize * (1 - position) >= Margin);
    show(_endScrollIndicator, hiddenSize * position >= Margin);
}

void ScrollVisualizationDisplay::Describe(Engine::TypeBuilder<ScrollVisualizationDisplay>& type) {
    type.Field<&ScrollVisualizationDisplay::_scrollRect>().Needed();
    type.Fields<&ScrollVisualizationDisplay::_beginningScrollIndicator, &ScrollVisualizationDisplay::_endScrollIndicator>();
}

}  // namespace Orvo::CustomUI
