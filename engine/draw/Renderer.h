#pragma once

#include "engine/draw/Material.h"
#include "engine/math/Bounds.h"
#include "engine/objects/StageObject.h"

namespace Engine {

// The base of components that cameras show in the world. It is drawn with a material.
class Renderer : public Component {
public:
    static void Describe(TypeBuilder<Renderer>& type);

    // Returns the material, which other renderers may share.
    Material* GetMaterial() const { return _ownMaterial ? _ownMaterial.Get() : _material.Get(); }
    void SetMaterial(Material* material);
    // Returns a copy of the material that only this renderer uses. The copy is created at the first call.
    Material& OwnMaterial();

    // The values that this renderer uses instead of those of its material.
    ShaderValues OwnValues;

    // Returns a box in world space around everything that the renderer shows.
    virtual Bounds WorldBounds() const;

protected:
    void OnCreate() override;
    void OnDestroy() override;
    virtual void OnMaterialChanged() {}

private:
    Ref<Material> _material;
    Ref<Material> _ownMaterial;
};

}  // namespace Engine
