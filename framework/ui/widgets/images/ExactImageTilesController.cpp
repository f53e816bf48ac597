/*
 * Gives a tiled image the exact size that its tiles need, and scales it to fill a box. The scale
 * is computed from that size, so SetTiles must update the dimensions first.
 */
#include "framework/ui/widgets/images/ExactImageTilesController.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"

namespace Orvo::CustomUI {

using Engine::RectTransform;
using Engine::Vector2;

void ExactImageTilesController::SetTiles(const DataStructures::Size& tiles) {
    _tiles = tiles;
    UpdateDimensions();
    UpdateScaleToFitSize();
}

void ExactImageTilesController::SetFitInThisRectTransform(bool fit) {
    _fitInThisRectTransform = fit;
    UpdateScaleToFitSize();
}

void ExactImageTilesController::SetTargetSize(const Vector2& size) {
    _targetSize = size;
    UpdateScaleToFitSize();
}

// The borders are counted once and only the part between them repeats. A sprite 120 wide with
// borders of 10 on both sides becomes 20 + 100 * 3 = 320 wide for 3 tiles.
void ExactImageTilesController::UpdateDimensions() const {
    const Engine::Sprite* sprite = _tiledImage ? _tiledImage->GetSprite() : nullptr;
    if (!sprite) return;
    const Engine::Vector4& border = sprite->Border();
    Vector2 borders(border.x + border.z, border.y + border.w);
    _tiledImage->GetRectTransform().SetSize(borders + (sprite->Size() - borders) * Vector2(_tiles.Width, _tiles.Height));
}

void ExactImageTilesController::UpdateScaleToFitSize() const {
    if (!_tiledImage) return;
    RectTransform& rect = _tiledImage->GetRectTransform();
    // _targetSize is also used if the parent isn't a RectTransform.
    auto* parent = _fitInThisRectTransform ? Engine::As<RectTransform>(rect.Parent()) : nullptr;
    Vector2 size = rect.Size();
    // Each axis gets its own scale: a width of 320 in a box of 160 gives 0.5. A size of zero is
    // skipped, as it can't be divided by.
    if (size.x > 0 && size.y > 0) rect.SetLocalScale({(parent ? parent->Size() : _targetSize) / size, 1});
}

void ExactImageTilesController::Describe(Engine::TypeBuilder<ExactImageTilesController>& type) {
    type.Field<&ExactImageTilesController::_tiledImage>().Needed();
    type.Fields<&ExactImageTilesController::_tiles, &ExactImageTilesController::_fitInThisRectTransform, &ExactImageTilesController::_targetSize>();
}

}  // namespace Orvo::CustomUI
