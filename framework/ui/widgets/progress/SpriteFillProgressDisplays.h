#pragma once

#include "engine/math/Color.h"
#include "framework/ui/widgets/progress/AProgressDisplay.h"

namespace Orvo::CustomUI {

// Shows a part of the sprite on its object. This component sets the parameters; the shader of the sprite's material cuts off the rest.
class ASpriteFillProgressDisplay : public AProgressDisplay {
public:
    static void Describe(Engine::TypeBuilder<ASpriteFillProgressDisplay>& type);

    // Shows the whole sprite.
    virtual void ResetFill() = 0;
    // The tint, which is multiplied with the colour of the sprite.
    Engine::Color GetColor() const;
    void SetColor(const Engine::Color& color);

protected:
    void OnCreate() override;
    void OnDestroy() override;
    void ApplyProgress(float progress) override;

    virtual std::string_view ShaderFullName() const = 0;
    virtual void Fill(Engine::ShaderValues& values, float progress) const = 0;
    Engine::ShaderValues* Values() const;  // the shader values of this renderer only; null if there is no renderer

private:
    bool _resetOnAwake = true;
    bool _isFilled = false;  // true after the first progress was shown
};

enum class LinearProgressFillMode { VerticalFromBottom = 0, VerticalFromTop = 1, HorizontalFromLeft = 2, HorizontalFromRight = 3 };

class SpriteLinearFillProgressDisplay : public ASpriteFillProgressDisplay {
public:
    static void Describe(Engine::TypeBuilder<SpriteLinearFillProgressDisplay>& type);

    void ResetFill() override;
    // How many times the sprite is repeated horizontally and vertically.
    const Engine::Vector2& SpriteRepeatCount() const { return _spriteRepeatCount; }
    void SetSpriteRepeatCount(const Engine::Vector2& count);

protected:
    std::string_view ShaderFullName() const override { return "Custom/LinearFill"; }
    void Fill(Engine::ShaderValues& values, float progress) const override;

private:
    LinearProgressFillMode _fillMode = LinearProgressFillMode::VerticalFromBottom;
    Engine::Vector2 _spriteRepeatCount{1, 1};
};

// Defines whether the visible part grows or shrinks with the progress, clockwise or counter-clockwise.
enum class RadialProgressFillMode { IncreaseCW = 0, IncreaseCCW = 1, DecreaseCW = 2, DecreaseCCW = 3 };

class SpriteRadialFillProgressDisplay : public ASpriteFillProgressDisplay {
public:
    static void Describe(Engine::TypeBuilder<SpriteRadialFillProgressDisplay>& type);

    void ResetFill() override { ResetFill(_resetAngle); }
    void ResetFill(float angle);  // the start angle in degrees

protected:
    std::string_view ShaderFullName() const override { return "Custom/RadialFill"; }
    void Fill(Engine::ShaderValues& values, float progress) const override;

private:
    float _resetAngle = 90;
    RadialProgressFillMode _fillMode = RadialProgressFillMode::IncreaseCW;
};

}  // namespace Orvo::CustomUI
