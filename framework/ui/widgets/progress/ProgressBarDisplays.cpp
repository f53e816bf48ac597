/*
 * Turns a progress value into the visible size of a bar's fill, by the fill amount of an image,
 * the width of a world sprite or the anchors of a rectangle. Callers use SetProgress, and the base
 * class passes the value on to ApplyProgress, which each display implements in its own way.
 * SetFillColor goes straight to the graphic and leaves the size alone.
 */
#include "framework/ui/widgets/progress/ProgressBarDisplays.h"

#include "engine/draw/SpriteRenderer.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/core/presentation/AStateValuePreset.h"

namespace Orvo::CustomUI {

void BasicProgressBarDisplay::ApplyProgress(float progress) {
    if (FillImage) FillImage->SetFillAmount(progress);
}

void BasicProgressBarDisplay::SetFillColor(const Engine::Color& color) {
    if (FillImage) FillImage->SetColor(color);
}

// Changes the width of a sprite in the world.
class SpriteBasicProgressBarDisplay : public ABasicProgressBarDisplay {
public:
    static void Describe(Engine::TypeBuilder<SpriteBasicProgressBarDisplay>& type) {
        type.Base<AProgressDisplay>();
        type.Field("renderer", &SpriteBasicProgressBarDisplay::_fillSpriteRenderer).FormerName("fillSpriteRenderer").Needed();
        type.Field<&SpriteBasicProgressBarDisplay::MaxWidth>();
    }
    void SetFillColor(const Engine::Color& color) override {
        if (_fillSpriteRenderer) _fillSpriteRenderer->SetColor(color);
    }

    float MaxWidth = 1;

protected:
    void ApplyProgress(float progress) override {
        // Only the width follows the progress; the height is read back and kept. With a MaxWidth
        // of 4, a progress of 0.25 gives a width of 1.
        if (_fillSpriteRenderer) _fillSpriteRenderer->SetSize({MaxWidth * progress, _fillSpriteRenderer->Size().y});
    }

private:
    Engine::Ref<Engine::SpriteRenderer> _fillSpriteRenderer;
};

void AnchoredProgressBarFill::ApplyProgress(float progress) {
    // Anchors outside 0 to 1 would put the fill outside its parent.
    float filled = std::clamp(progress, 0.0f, 1.0f);
    // Starts with the full parent area, and the switch then moves the one edge that follows the
    // progress. For RightToLeft and 0.25, min.x becomes 0.75, which leaves the right quarter.
    Engine::Vector2 min(0), max(1);
    switch (_fillDirection) {
        case BarFillDirection::LeftToRight: max.x = filled; break;
        case BarFillDirection::RightToLeft: min.x = 1 - filled; break;
        case BarFillDirection::BottomToTop: max.y = filled; break;
        case BarFillDirection::TopToBottom: min.y = 1 - filled; break;
    }
    auto& rect = Engine::RectTransform::Of(GetObject());
    rect.SetAnchors(min, max);
    // Offsets are measured from the anchors. The right and top paddings are negated because the
    // upper corner has to move inwards, towards the left and the bottom.
    rect.SetOffsets({_paddingLeft, _paddingBottom}, {-_paddingRight, -_paddingTop});
}

void AnchoredProgressBarFill::SetFillColor(const Engine::Color& color) {
    if (auto* graphic = GetComponent<Engine::Graphic>()) graphic->SetColor(color);
}

void BasicProgressBarDisplay::Describe(Engine::TypeBuilder<BasicProgressBarDisplay>& type) {
    type.Base<AProgressDisplay>();
    type.Field("image", &BasicProgressBarDisplay::FillImage).FormerName("fillImage").Needed();
}

void AnchoredProgressBarFill::Describe(Engine::TypeBuilder<AnchoredProgressBarFill>& type) {
    using Self = AnchoredProgressBarFill;
    type.Base<AProgressDisplay>();
    type.Field("direction", &Self::_fillDirection).FormerName("fillDirection");
    type.Fields<&Self::_paddingLeft, &Self::_paddingTop, &Self::_paddingRight, &Self::_paddingBottom>();
}

namespace {

// Lets a state preset drive the fill: the preset's float is applied as the progress.
class AnchoredProgressBarFillStateControl : public StateControls::AStateValuePreset<AnchoredProgressBarFill, float> {
    void ApplyTo(AnchoredProgressBarFill& target) override { target.SetProgress(PresetState); }
};
const Engine::Described<AnchoredProgressBarFillStateControl> stateControl;

}  // namespace

}  // namespace Orvo::CustomUI
