#pragma once

#include "engine/ui/ScrollRect.h"

namespace Orvo::CustomUI {

// Shows an indicator at each end of a list while more content can be reached by scrolling there.
class ScrollVisualizationDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScrollVisualizationDisplay>& type);

    Engine::StageObject* EndScrollIndicator() const { return _endScrollIndicator.Get(); }

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::ScrollRect> _scrollRect;
    Engine::Ref<Engine::StageObject> _beginningScrollIndicator;
    Engine::Ref<Engine::StageObject> _endScrollIndicator;
};

}  // namespace Orvo::CustomUI
