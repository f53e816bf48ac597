#pragma once

#include "engine/objects/Component.h"

namespace Engine {
class RectTransform;
}

namespace Orvo::CustomUI {

// Beside a list that scrolls: its panel is as high as the list needs, and no higher than the safe part of the screen.
class PanelAroundList : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PanelAroundList>& type);

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::RectTransform> _panel;
    float _minHeight = 320;  // of the list
    float _margin = 60;      // above and below the panel
};

}  // namespace Orvo::CustomUI
