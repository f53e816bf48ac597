#pragma once

#include "engine/objects/StageObject.h"

namespace Engine {
class Material;
class Texture;
}  // namespace Engine

namespace Orvo::Render {

// Paints a graphic in: it begins where its map is dark. Finished, it is drawn as it was before.
class BasePaintAnim : public Engine::Component {
protected:
    void Paint(float parameter, float radius, Engine::Texture* map);
    void OnDestroy() override;

private:
    Engine::Ref<Engine::Material> _paint;   // of this graphic alone
    Engine::Ref<Engine::Material> _before;
};

class PaintAnim : public BasePaintAnim {
public:
    static void Describe(Engine::TypeBuilder<PaintAnim>& type);

    // 0 is nothing yet, 1 is all of it.
    float PaintParameter() const { return _paintParameter; }
    void SetPaintParameter(float parameter) { _paintParameter = parameter; }
    float PaintRadius() const { return _paintRadius; }
    Engine::Texture* PaintMap() const { return _paintMap.Get(); }

protected:
    void OnLateFrame() override { Paint(_paintParameter, _paintRadius, PaintMap()); }

private:
    float _paintParameter = 1;
    float _paintRadius = 0.067f;  // how soft the edge of the paint is
    Engine::Ref<Engine::Texture> _paintMap;
};

// Is painted in together with another graphic.
class LinkedPaintAnim : public BasePaintAnim {
public:
    static void Describe(Engine::TypeBuilder<LinkedPaintAnim>& type);

    Engine::Ref<PaintAnim> ParamSource;

protected:
    void OnLateFrame() override;
};

}  // namespace Orvo::Render
