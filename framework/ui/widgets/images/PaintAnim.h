#pragma once

#include "engine/objects/StageObject.h"

namespace Orvo::Render {

// Reveals a graphic as if it were painted. A texture, the map, defines the order: its dark parts come first. Restores the normal material when the
// animation is complete.
class BasePaintAnim : public Engine::Component {
protected:
    void Paint(float parameter, float radius, Engine::Texture* map);
    void OnDestroy() override;

private:
    Engine::Ref<Engine::Material> _paintMaterial;  // a material for this graphic only
    Engine::Ref<Engine::Material> _originalMaterial;
};

class PaintAnim : public BasePaintAnim {
public:
    static void Describe(Engine::TypeBuilder<PaintAnim>& type);

    // Returns which part of the graphic is visible, from 0 (nothing) to 1 (the whole graphic).
    float PaintParameter() const { return _paintParameter; }
    void SetPaintParameter(float parameter) { _paintParameter = parameter; }
    float PaintRadius() const { return _paintRadius; }
    Engine::Texture* PaintMap() const { return _paintMap.Get(); }

protected:
    void OnLateFrame() override { Paint(_paintParameter, _paintRadius, PaintMap()); }

private:
    float _paintParameter = 1;
    float _paintRadius = 0.067f;  // the softness of the edge
    Engine::Ref<Engine::Texture> _paintMap;
};

// Reveals its graphic together with that of another PaintAnim.
class LinkedPaintAnim : public BasePaintAnim {
public:
    static void Describe(Engine::TypeBuilder<LinkedPaintAnim>& type);

    Engine::Ref<PaintAnim> ParamSource;

protected:
    void OnLateFrame() override;
};

}  // namespace Orvo::Render
