/*
 * Shows a progress value by other means than a plain fill: by the pose of objects, by a gradient
 * colour, or by a scaled bar with marks. The value arrives in ApplyProgress, and each display
 * writes it to its assigned targets. Settings that change the look at an unchanged progress, the
 * gradient and the number of parts, have setters that refresh the display themselves.
 */
#include "framework/ui/widgets/progress/ProgressDisplays.h"

#include "engine/draw/SpriteRenderer.h"
#include "engine/math/Color.h"
#include "engine/types/Type.h"
#include "engine/ui/RawImage.h"
#include "framework/core/presentation/Gradient1D.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/widgets/images/ExactImageTilesController.h"

namespace Orvo::CustomUI {

static Engine::Quaternion Turned(const Engine::Quaternion& from, const Engine::Quaternion& to, float part) {
    if (from == to) return {1, 0, 0, 0};
    // A quaternion and its negative are the same rotation. A negative dot product means that the
    // blend would take the long way round, so the end is negated first.
    Engine::Quaternion nearest = glm::dot(from, to) < 0 ? -to : to;
    // A weighted sum of two unit quaternions is shorter than 1 in general, and only a unit
    // quaternion is a pure rotation. Halfway between turns of 0 and 90 degrees around one axis,
    // the result is 45 degrees.
    return glm::normalize(from * (1 - part) + nearest * part);
}

void IndicatorTransformProgressDisplay::ApplyProgress(float progress) {
    // The clamp keeps each target between its two poses, even if the progress leaves the range
    // from 0 to 1.
    float fraction = std::clamp(progress, 0.0f, 1.0f);
    for (const VectorPreset& preset : _translationPresets) {
        // Mixes each component separately: with x from 0 to 10, a fraction of 0.25 gives 2.5.
        // Presets without a target are skipped.
        if (preset.target) preset.target->SetLocalPosition(glm::mix(preset.min, preset.max, fraction));
    }
    for (const RotationPreset& preset : _rotationPresets) {
        if (preset.target) preset.target->SetLocalRotation(Turned(preset.min, preset.max, fraction));
    }
    for (const VectorPreset& preset : _scalePresets) {
        if (preset.target) preset.target->SetLocalScale(glm::mix(preset.min, preset.max, fraction));
    }
}

// Colours graphics with a gradient from empty to full.
class GradientProgressDisplay : public AProgressDisplay {
public:
    static void Describe(Engine::TypeBuilder<GradientProgressDisplay>& type) {
        type.Base<AProgressDisplay>();
        type.Field("gradient", &GradientProgressDisplay::_preset).FormerName("preset");
        type.Fields<&GradientProgressDisplay::_graphics, &GradientProgressDisplay::_spriteRenderers>();
    }
    void SetGradient(const DataStructures::Gradient1DPreset* gradient) {
        _preset = gradient;
        // Sends the unchanged progress again, because the colour also depends on the gradient.
        SetProgress(Progress());
    }

protected:
    void ApplyProgress(float progress) override {
        // Without a gradient, the targets keep the colours they have.
        if (!_preset) return;
        Engine::Color color = _preset->Gradient().Evaluate(progress);
        Tint(_graphics, "_Graphics", color);
        Tint(_spriteRenderers, "_SpriteRenderers", color);
    }

private:
    // A template, so that both lists share the same loop and error report although their element
    // types differ.
    template <class T>
    void Tint(const std::vector<Engine::Ref<T>>& targets, std::string_view list, const Engine::Color& color) const {
        for (std::size_t i = 0; i < targets.size(); ++i) {
            if (targets[i]) {
                targets[i]->SetColor(color);
            } else {
                // Names the list and the index, such as _Graphics[2], so that the empty entry can
                // be found. The loop goes on, and the remaining targets still get their colour.
                Debug::LogError(fmt::format("[GradientProgressDisplay] '{}': {}[{}] is missing, remove or assign it", Name(), list, i), this);
            }
        }
    }

    Engine::Ref<const DataStructures::Gradient1DPreset> _preset;
    std::vector<Engine::Ref<Engine::Graphic>> _graphics;
    std::vector<Engine::Ref<Engine::SpriteRenderer>> _spriteRenderers;
};

void TiledProgressBarDisplay::SetForegroundParts(int count) {
    _foregroundParts = count;
    UpdateForegroundImage();
}

void TiledProgressBarDisplay::OnShow() {
    AProgressDisplay::OnShow();
    // Applies the configured number of parts, which has an effect even if SetForegroundParts is
    // never called.
    UpdateForegroundImage();
}

void TiledProgressBarDisplay::ApplyProgress(float progress) {
    // Only x carries the progress. The scale is read first so that y and z keep their values.
    Engine::Vector3 scale = _fillTransform->LocalScale();
    scale.x = progress;
    _fillTransform->SetLocalScale(scale);
}

void TiledProgressBarDisplay::UpdateForegroundImage() const {
    // Both ways to draw the marks are optional and independent, so either, both or neither may be
    // assigned.
    if (_imageTilesController) _imageTilesController->SetTiles({_foregroundParts, 1});
    if (!_foregroundImage) return;
    Engine::Rect window = _foregroundImage->UvRect();
    // The width of the UV window is the number of repetitions: 5 parts give a width of 5, which
    // shows the texture five times if it is set to repeat. Position and height of the window are
    // kept.
    window.size.x = static_cast<float>(_foregroundParts);
    _foregroundImage->SetUvRect(window);
}

void IndicatorTransformProgressDisplay::VectorPreset::Describe(Engine::TypeBuilder<VectorPreset>& type) {
    type.Fields<&VectorPreset::min, &VectorPreset::max, &VectorPreset::target>();
}
void IndicatorTransformProgressDisplay::RotationPreset::Describe(Engine::TypeBuilder<RotationPreset>& type) {
    type.Fields<&RotationPreset::min, &RotationPreset::max, &RotationPreset::target>();
}
void IndicatorTransformProgressDisplay::Describe(Engine::TypeBuilder<IndicatorTransformProgressDisplay>& type) {
    type.Base<AProgressDisplay>();
    type.Field("translations", &IndicatorTransformProgressDisplay::_translationPresets).FormerName("translationPresets");
    type.Field("rotations", &IndicatorTransformProgressDisplay::_rotationPresets).FormerName("rotationPresets");
    type.Field("scales", &IndicatorTransformProgressDisplay::_scalePresets).FormerName("scalePresets");
}

void TiledProgressBarDisplay::Describe(Engine::TypeBuilder<TiledProgressBarDisplay>& type) {
    type.Base<AProgressDisplay>();
    type.Field("fill", &TiledProgressBarDisplay::_fillTransform).FormerName("fillTransform").Needed();
    type.Field("foreground", &TiledProgressBarDisplay::_foregroundImage).FormerName("foregroundImage");
    type.Field("tiles", &TiledProgressBarDisplay::_imageTilesController).FormerName("imageTilesController");
    type.Field("parts", &TiledProgressBarDisplay::_foregroundParts).FormerName("foregroundParts");
}

}  // namespace Orvo::CustomUI
