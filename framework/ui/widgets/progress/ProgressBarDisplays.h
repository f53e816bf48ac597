#pragma once

#include "engine/math/Color.h"
#include "framework/ui/widgets/progress/AProgressDisplay.h"

namespace Orvo::CustomUI {

// The fill of a progress bar. Its colour can be changed.
class ABasicProgressBarDisplay : public AProgressDisplay {
public:
    virtual void SetFillColor(const Engine::Color& color) = 0;
};

// Changes the fill amount of an image.
class BasicProgressBarDisplay : public ABasicProgressBarDisplay {
public:
    static void Describe(Engine::TypeBuilder<BasicProgressBarDisplay>& type);
    void SetFillColor(const Engine::Color& color) override;

    Engine::Ref<Engine::Image> FillImage;

protected:
    void ApplyProgress(float progress) override;
};

enum class BarFillDirection { LeftToRight = 0, RightToLeft = 1, BottomToTop = 2, TopToBottom = 3 };

// Resizes its rectangle within its parent, so that the borders of a sliced sprite keep their size.
class AnchoredProgressBarFill : public ABasicProgressBarDisplay {
public:
    static void Describe(Engine::TypeBuilder<AnchoredProgressBarFill>& type);
    void SetFillColor(const Engine::Color& color) override;

protected:
    void ApplyProgress(float progress) override;

private:
    BarFillDirection _fillDirection = BarFillDirection::LeftToRight;
    float _paddingLeft = 0, _paddingTop = 0, _paddingRight = 0, _paddingBottom = 0;
};

}  // namespace Orvo::CustomUI
