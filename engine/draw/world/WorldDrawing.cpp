#include "engine/draw/world/WorldDrawing.h"

#include "engine/draw/Camera.h"
#include "engine/draw/SpriteDrawing.h"
#include "engine/draw/gpu/Target.h"

namespace Engine {

void DrawWorld(const View& view) {
    view.Begin();
    if (view.hasBackground) view.target.Clear(view.camera.Background().WithAlpha(1));
    DrawSprites(view);
}

}  // namespace Engine
