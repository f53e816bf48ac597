#pragma once

#include "engine/draw/Material.h"
#include "engine/math/Bounds.h"
#include "engine/objects/StageObject.h"

namespace Engine {

// Something in the world that cameras see, drawn with a material.
class Renderer : public Component {
public:
    static void Describe(TypeBuilder<Renderer>& type);

    // The one that it may share with others.
    Material* GetMaterial() const { return _own ? _own.Get() : _material.Get(); }
    void SetMaterial(Material* material);
    // A copy of its own, made when it is first asked for.
    Material& OwnMaterial();

    // They count before those of the material.
    ShaderValues OwnValues;

    // Around all that it shows, in the world.
    virtual Bounds WorldBounds() const;

protected:
    void OnCreate() override;
    void OnDestroy() override;
    virtual void OnMaterialChanged() {}

private:
    Ref<Material> _material;
    Ref<Material> _own;
};

}  // namespace Engine
