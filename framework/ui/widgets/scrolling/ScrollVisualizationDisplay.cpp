#include "engine/types/Type.h"
#include "engine/ui/ScrollRect.h"

namespace Orvo::CustomUI {

// Shows an indicator at each end of a list while more content can be reached by scrolling there.
class ScrollVisualizationDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScrollVisualizationDisplay>& type) {
        type.Field<&ScrollVisualizationDisplay::_scrollRect>().Needed();
        type.Fields<&ScrollVisualizationDisplay::_beginningScrollIndicator, &ScrollVisualizationDisplay::_endScrollIndicator>();
    }

protected:
    void OnLateFrame() override {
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

private:
    Engine::Ref<Engine::ScrollRect> _scrollRect;
    Engine::Ref<Engine::StageObject> _beginningScrollIndicator;
    Engine::Ref<Engine::StageObject> _endScrollIndicator;
};

}  // namespace Orvo::CustomUI
