/*
 * Shows part of a sprite by writing shader values to its SpriteRenderer; the sprite and its
 * geometry stay unchanged. The base class handles creation, tint and clean-up, and passes each
 * progress on to Fill, where the linear display sets a visible window and the radial one two
 * hidden arcs. The values are stored in the renderer's OwnValues, which the methods look up again
 * on each call. Each subclass names the shader it needs, and a different one is reported when the
 * display is created.
 */
#include "engine/content/AssetReview.h"
#include "engine/content/KnownNames.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/draw/Texture.h"
#include "engine/math/Color.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/widgets/progress/AProgressDisplay.h"

namespace Orvo::CustomUI {

static const Engine::Property SpriteData = "_SpriteData", TintColor = "_Color";

// Returns the position and the size of the sprite on its texture, as fractions of the texture.
static Engine::Vector4 PlaceOf(const Engine::Sprite* sprite) {
    const Engine::Texture* texture = sprite ? sprite->GetTexture() : nullptr;
    // Without a sprite or a texture, the whole area counts as the sprite.
    if (!texture) return {0, 0, 1, 1};
    Engine::Vector2 textureSize = texture->Size();
    // On a texture 256 wide, a sprite that starts at 64 and is 32 wide gets the position 0.25 and
    // the size 0.125.
    return {sprite->Area().min / textureSize, sprite->Area().size / textureSize};
}

// Shows a part of the sprite on its object. This component sets the parameters; the shader of the sprite's material cuts off the rest.
class ASpriteFillProgressDisplay : public AProgressDisplay {
public:
    static void Describe(Engine::TypeBuilder<ASpriteFillProgressDisplay>& type) {
        type.Base<AProgressDisplay>();
        type.Field<&ASpriteFillProgressDisplay::_resetOnAwake>();
    }

    // Shows the whole sprite.
    virtual void ResetFill() = 0;
    // The tint, which is multiplied with the colour of the sprite.
    Engine::Color GetColor() const {
        const Engine::ShaderValues* values = Values();
        // Without a renderer there is no tint to read, and the result is the clear colour.
        return values ? values->GetColor(TintColor) : Engine::Color::Clear;
    }
    void SetColor(const Engine::Color& color) {
        if (Engine::ShaderValues* values = Values()) values->SetColor(TintColor, color);
    }

protected:
    void OnCreate() override {
        AProgressDisplay::OnCreate();
        auto* renderer = GetComponent<Engine::SpriteRenderer>();
        if (renderer) renderer->OwnValues.SetVector(SpriteData, PlaceOf(renderer->GetSprite()));
        // The order matters: ResetFill shows the whole sprite, so it has to run before an earlier
        // progress is applied again. The other way round, a bar set to 0.3 before its creation
        // would appear full.
        if (_resetOnAwake) ResetFill();
        if (_isFilled) SetProgress(Progress());  // the progress was set before this display was created
        const Engine::Material* material = renderer ? renderer->GetMaterial() : nullptr;
        // The check only reports. The values are already set at this point, but another shader may
        // not read them.
        if (material && material->Shader() == ShaderFullName()) return;
        Debug::LogError(fmt::format("{} shader is not set to {}", Engine::Type::NameOf(*this), ShaderFullName()), this);
    }
    void OnDestroy() override {
        AProgressDisplay::OnDestroy();
        // The values belong to the renderer and would stay on it after this component is gone.
        if (Engine::ShaderValues* values = Values()) values->Clear();
    }
    void ApplyProgress(float progress) override {
        // Set even if there is no renderer, so that OnCreate knows that a progress was requested.
        _isFilled = true;
        if (Engine::ShaderValues* values = Values()) Fill(*values, progress);
    }

    virtual std::string_view ShaderFullName() const = 0;
    virtual void Fill(Engine::ShaderValues& values, float progress) const = 0;
    // The shader values of this renderer only; null if there is no renderer.
    Engine::ShaderValues* Values() const {
        auto* renderer = GetComponent<Engine::SpriteRenderer>();
        return renderer ? &renderer->OwnValues : nullptr;
    }

private:
    bool _resetOnAwake = true;
    bool _isFilled = false;  // true after the first progress was shown
};
static const Engine::NeedsComponent<ASpriteFillProgressDisplay, Engine::SpriteRenderer> fillNeedsSprite;

// Sets the edges of the visible window, as fractions from 0 to 1 on each axis.
static void SetArea(Engine::ShaderValues& values, float startX, float endX, float startY, float endY) {
    values.SetFloat("_StartX", startX);
    values.SetFloat("_EndX", endX);
    values.SetFloat("_StartY", startY);
    values.SetFloat("_EndY", endY);
}

enum class LinearProgressFillMode { VerticalFromBottom = 0, VerticalFromTop = 1, HorizontalFromLeft = 2, HorizontalFromRight = 3 };

// Uncovers the sprite in a straight line, from one of its four edges.
class SpriteLinearFillProgressDisplay : public ASpriteFillProgressDisplay {
public:
    static void Describe(Engine::TypeBuilder<SpriteLinearFillProgressDisplay>& type) {
        type.Base<ASpriteFillProgressDisplay>();
        type.Field<&SpriteLinearFillProgressDisplay::_fillMode>();
        type.Field("repeat", &SpriteLinearFillProgressDisplay::_spriteRepeatCount).FormerName("spriteRepeatCount");
    }

    void ResetFill() override {
        if (Engine::ShaderValues* values = Values()) SetArea(*values, 0, 1, 0, 1);
        // Writes the repeat count to the shader too, since the stored field alone has no effect on
        // the sprite.
        SetSpriteRepeatCount(_spriteRepeatCount);
    }
    // How many times the sprite is repeated horizontally and vertically.
    const Engine::Vector2& SpriteRepeatCount() const { return _spriteRepeatCount; }
    void SetSpriteRepeatCount(const Engine::Vector2& count) {
        // Stored before the renderer is looked up, so that the count isn't lost without one and a
        // later ResetFill can write it.
        _spriteRepeatCount = count;
        Engine::ShaderValues* values = Values();
        if (!values) return;
        values->SetFloat("_RepeatX", count.x);
        values->SetFloat("_RepeatY", count.y);
    }

protected:
    std::string_view ShaderFullName() const override { return "Custom/LinearFill"; }
    void Fill(Engine::ShaderValues& values, float progress) const override {
        // One edge of the window stays fixed and the opposite one moves. At 0.3,
        // VerticalFromBottom shows 0 to 0.3 and VerticalFromTop shows 0.7 to 1.
        switch (_fillMode) {
            case LinearProgressFillMode::VerticalFromBottom: return SetArea(values, 0, 1, 0, progress);
            case LinearProgressFillMode::VerticalFromTop: return SetArea(values, 0, 1, 1 - progress, 1);
            case LinearProgressFillMode::HorizontalFromLeft: return SetArea(values, 0, progress, 0, 1);
            case LinearProgressFillMode::HorizontalFromRight: return SetArea(values, 1 - progress, 1, 0, 1);
        }
    }

private:
    LinearProgressFillMode _fillMode = LinearProgressFillMode::VerticalFromBottom;
    Engine::Vector2 _spriteRepeatCount{1, 1};
};

// Sets the hidden arcs on both sides of the start angle.
static void SetArcs(Engine::ShaderValues& values, float arc1, float arc2) {
    values.SetFloat("_Arc1", arc1);
    values.SetFloat("_Arc2", arc2);
}

// Defines whether the visible part grows or shrinks with the progress, clockwise or counter-clockwise.
enum class RadialProgressFillMode { IncreaseCW = 0, IncreaseCCW = 1, DecreaseCW = 2, DecreaseCCW = 3 };

// Uncovers or hides the sprite like a clock hand, beginning at the start angle.
class SpriteRadialFillProgressDisplay : public ASpriteFillProgressDisplay {
public:
    static void Describe(Engine::TypeBuilder<SpriteRadialFillProgressDisplay>& type) {
        type.Base<ASpriteFillProgressDisplay>();
        type.Fields<&SpriteRadialFillProgressDisplay::_resetAngle, &SpriteRadialFillProgressDisplay::_fillMode>();
    }

    void ResetFill() override { ResetFill(_resetAngle); }
    // The start angle in degrees.
    void ResetFill(float angle) {
        Engine::ShaderValues* values = Values();
        if (!values) return;
        // The angle isn't stored here, so a later ResetFill without an argument goes back to
        // _resetAngle.
        values->SetFloat("_Angle", angle);
        // Two hidden arcs of 0 degrees leave the whole sprite visible.
        SetArcs(*values, 0, 0);
    }

protected:
    std::string_view ShaderFullName() const override { return "Custom/RadialFill"; }
    void Fill(Engine::ShaderValues& values, float progress) const override {
        // The arcs are the hidden part, so the increasing modes use what is left of the circle and
        // the decreasing modes the progress itself. At 0.25, IncreaseCW hides 270 degrees and
        // shows 90, while DecreaseCW hides 90 and shows 270.
        float full = progress * 360, empty = (1 - progress) * 360;
        switch (_fillMode) {
            case RadialProgressFillMode::IncreaseCW: return SetArcs(values, 0, empty);
            case RadialProgressFillMode::IncreaseCCW: return SetArcs(values, empty, 0);
            case RadialProgressFillMode::DecreaseCW: return SetArcs(values, full, 0);
            case RadialProgressFillMode::DecreaseCCW: return SetArcs(values, 0, full);
        }
    }

private:
    float _resetAngle = 90;
    RadialProgressFillMode _fillMode = RadialProgressFillMode::IncreaseCW;
};

static const Engine::KnownNames shaders("shader", [](const Engine::AssetReview::Names&) {
    // The same names as the two ShaderFullName methods return; a renamed shader has to be changed
    // in both places.
    return std::vector<std::string>{"Custom/LinearFill", "Custom/RadialFill"};
});

}  // namespace Orvo::CustomUI
