#pragma once

#include "engine/objects/StageObject.h"
#include "framework/core/numbers/Size.h"

namespace Orvo::CustomUI {

// Sizes a tiled image to a whole number of tiles, and stretches it to the size of a box.
class ExactImageTilesController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ExactImageTilesController>& type);

    const DataStructures::Size& Tiles() const { return _tiles; }
    void SetTiles(const DataStructures::Size& tiles);
    bool FitInThisRectTransform() const { return _fitInThisRectTransform; }
    void SetFitInThisRectTransform(bool fit);
    const Engine::Vector2& TargetSize() const { return _targetSize; }
    void SetTargetSize(const Engine::Vector2& size);

private:
    void UpdateDimensions() const;
    void UpdateScaleToFitSize() const;

    Engine::Ref<Engine::Image> _tiledImage;
    DataStructures::Size _tiles{1, 1};
    bool _fitInThisRectTransform = true;  // if true, the box is the parent of the image, otherwise _targetSize
    Engine::Vector2 _targetSize{100, 100};
};

}  // namespace Orvo::CustomUI
