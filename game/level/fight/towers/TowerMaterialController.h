#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/tween/Ease.h"

namespace Entities::Level {

// Sets the opacity of a tower's model, and darkens it during the cooldown. Its shaders get the values "_Alpha" and "_Cooldown".
class TowerMaterialController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerMaterialController>& type);
    void SetAlpha(float alpha);
    void SetCooldown(float cooldown);

protected:
    void OnCreate() override;

private:
    void Set(const char* property, float value);

    float _tweenDuration = 0;  // seconds in which the opacity changes
    Engine::Ease _tweenEase = Engine::Ease::OutQuad;
    bool _ignoreCooldown = true;  // if true, the cooldown doesn't darken the model
    std::vector<Engine::Ref<Engine::Renderer>> _renderers;
    float _alpha = 1;
};

}  // namespace Entities::Level
