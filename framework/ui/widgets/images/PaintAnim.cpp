/*
 * Reveals a graphic by swapping its material for one with the Paint shader while the parameter is
 * below 1. Tweens and clips only change the parameter of PaintAnim; Paint applies it in
 * OnLateFrame. LinkedPaintAnim reads the settings from its source but has its own material, so
 * either can run first in a frame.
 */
#include "framework/ui/widgets/images/PaintAnim.h"

#include "engine/animation/AnimatedProperty.h"
#include "engine/content/AssetReview.h"
#include "engine/draw/Material.h"
#include "engine/draw/Texture.h"
#include "engine/types/Type.h"
#include "engine/ui/Graphic.h"
#include "framework/core/presentation/tweens/APropertyTweenAction.h"

namespace Orvo::Render {

using Engine::Graphic;
using Engine::Material;

static const Engine::Property BlendMap = "_BlendMap", BlendParam = "_BlendParam", BlendRadius = "_BlendRadius";

void BasePaintAnim::Paint(float parameter, float radius, Engine::Texture* map) {
    auto* graphic = GetComponent<Graphic>();
    if (!graphic) return;
    // The current material tells whether painting is on, so there is no separate flag to keep in
    // step. If other code sets a new material midway, that one becomes the original.
    bool isPainting = _paintMaterial && graphic->GetMaterial() == _paintMaterial.Get();
    if (parameter >= 1) {
        if (isPainting) graphic->SetMaterial(_originalMaterial.Get());
        return;
    }
    if (isPainting && _paintMaterial->GetFloat(BlendParam) == parameter) return;
    if (!_paintMaterial) {
        _paintMaterial = &Engine::DataSheet::Create<Material>("paint");
        _paintMaterial->SetShader("Paint");
    }
    // The original can be saved only here, because later the graphic already has the paint
    // material. Map and radius are also set only at the start, so changes to them have no effect
    // until the next run.
    if (!isPainting) {
        _originalMaterial = graphic->GetMaterial();
        _paintMaterial->Values.SetTexture(BlendMap, map);
        _paintMaterial->SetFloat(BlendRadius, radius);
    }
    _paintMaterial->SetFloat(BlendParam, parameter);
    graphic->SetMaterial(_paintMaterial.Get());
}

void BasePaintAnim::OnDestroy() {
    auto* graphic = GetComponent<Graphic>();
    // The graphic must let go of the paint material before it is destroyed.
    if (graphic && _paintMaterial && graphic->GetMaterial() == _paintMaterial.Get()) graphic->SetMaterial(_originalMaterial.Get());
    Engine::Destroy(_paintMaterial.Get());
}

void LinkedPaintAnim::OnLateFrame() {
    if (ParamSource) Paint(ParamSource->PaintParameter(), ParamSource->PaintRadius(), ParamSource->PaintMap());
}

void PaintAnim::Describe(Engine::TypeBuilder<PaintAnim>& type) {
    type.Field<&PaintAnim::_paintParameter>().Between(0, 1);
    type.Field<&PaintAnim::_paintRadius>().Between(0, 1);
    type.Field<&PaintAnim::_paintMap>().Needed();
}

void LinkedPaintAnim::Describe(Engine::TypeBuilder<LinkedPaintAnim>& type) { type.Field<&LinkedPaintAnim::ParamSource>().Needed(); }
static const Engine::NeedsComponent<BasePaintAnim, Graphic> paintNeedsGraphic;

class PaintTweenAction : public Tweening::APropertyTweenAction<&PaintAnim::PaintParameter, &PaintAnim::SetPaintParameter> {};
static const Engine::Described<PaintTweenAction> described;
static const Engine::Animated<PaintAnim, &PaintAnim::PaintParameter, &PaintAnim::SetPaintParameter> inClips("PaintAnim.part");

}  // namespace Orvo::Render
