#pragma once

#include "engine/ui/ScrollRect.h"

namespace Orvo::CustomUI {

// Tells by a sign at each end of a list that more of it lies there.
class ScrollVisualizationDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScrollVisualizationDisplay>& type);

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::ScrollRect> _scrollRect;
    Engine::Ref<Engine::StageObject> _beginningScrollIndicator;
    Engine::Ref<Engine::StageObject> _endScrollIndicator;
};

}  // namespace Orvo::CustomUI
