#pragma once

#include "engine/objects/Component.h"

namespace Orvo::CustomUI {

// Adapts the height of a panel to the content of the scroll list on its object. The panel never exceeds the safe area of the screen.
class PanelAroundList : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PanelAroundList>& type);

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::RectTransform> _panel;
    float _minHeight = 320;  // the minimum height of the list
    float _margin = 60;      // the minimum distance above and below the panel
};

}  // namespace Orvo::CustomUI
