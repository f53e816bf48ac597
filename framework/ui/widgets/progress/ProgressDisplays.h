#pragma once

#include "framework/ui/widgets/progress/AProgressDisplay.h"

namespace Orvo::CustomUI {

class ExactImageTilesController;

// Moves, rotates and scales objects between two poses, such as the needle of a gauge.
class IndicatorTransformProgressDisplay : public AProgressDisplay {
public:
    static void Describe(Engine::TypeBuilder<IndicatorTransformProgressDisplay>& type);

    struct VectorPreset {
        Engine::Vector3 min{0, 0, 0};
        Engine::Vector3 max{0, 0, 0};
        Engine::Ref<Engine::Transform> target;

        static void Describe(Engine::TypeBuilder<VectorPreset>& type);
    };
    struct RotationPreset {
        Engine::Quaternion min{1, 0, 0, 0};
        Engine::Quaternion max{1, 0, 0, 0};
        Engine::Ref<Engine::Transform> target;

        static void Describe(Engine::TypeBuilder<RotationPreset>& type);
    };

protected:
    void ApplyProgress(float progress) override;

private:
    std::vector<VectorPreset> _translationPresets;
    std::vector<RotationPreset> _rotationPresets;
    std::vector<VectorPreset> _scalePresets;
};

// A bar with marks that divide it into equal parts.
class TiledProgressBarDisplay : public AProgressDisplay {
public:
    static void Describe(Engine::TypeBuilder<TiledProgressBarDisplay>& type);
    int ForegroundParts() const { return _foregroundParts; }
    void SetForegroundParts(int count);

protected:
    void ApplyProgress(float progress) override;
    void OnShow() override;

private:
    void UpdateForegroundImage() const;

    Engine::Ref<Engine::Transform> _fillTransform;
    // The marks are drawn by _foregroundImage, with one repetition of its texture per part, or by _imageTilesController, with one tile per part.
    Engine::Ref<Engine::RawImage> _foregroundImage;
    Engine::Ref<ExactImageTilesController> _imageTilesController;
    int _foregroundParts = 5;
};

}  // namespace Orvo::CustomUI
