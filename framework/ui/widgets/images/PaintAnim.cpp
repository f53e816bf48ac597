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
    bool isPainting = _paint && graphic->GetMaterial() == _paint.Get();
    if (parameter >= 1) {
        if (isPainting) graphic->SetMaterial(_before.Get());
        return;
    }
    if (isPainting && _paint->GetFloat(BlendParam) == parameter) return;
    if (!_paint) {
        _paint = &Engine::DataSheet::Create<Material>("paint");
        _paint->SetShader("Paint");
    }
    if (!isPainting) {
        _before = graphic->GetMaterial();
        _paint->Values.SetTexture(BlendMap, map);
        _paint->SetFloat(BlendRadius, radius);
    }
    _paint->SetFloat(BlendParam, parameter);
    graphic->SetMaterial(_paint.Get());
}

void BasePaintAnim::OnDestroy() {
    auto* graphic = GetComponent<Graphic>();
    if (graphic && _paint && graphic->GetMaterial() == _paint.Get()) graphic->SetMaterial(_before.Get());
    Engine::Destroy(_paint.Get());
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
