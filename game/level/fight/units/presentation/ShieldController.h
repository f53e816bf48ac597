#pragma once

#include "engine/objects/Component.h"
#include "framework/core/presentation/tweens/EaseBundle.h"

namespace Entities::Level {

// The bubble around the hero. It grows when the hero gets a shield, flashes when it is hit, and breaks when the shield is used up. Its
// shader gets the values "_Fill", "_Damaged" and "_Break", each 0 to 1.
class ShieldController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ShieldController>& type);

    void ToggleShield(bool enabled, bool immediate);
    void GetHit();
    Engine::Collider* ShieldCollider() const { return _shieldCollider.Get(); }

protected:
    void OnStart() override { ToggleShield(false, true); }

private:
    // A value of the shader, and the tween that is changing it.
    struct Value {
        const char* property;
        float current = 0;
        Engine::Ref<Engine::Tween> tween;
    };
    void Set(Value& value, float amount);
    Engine::Tween& Animate(Value& value, float from, float to, float duration, Engine::Ease ease);

    Engine::Ref<Engine::Renderer> _shieldRenderer;
    Engine::Ref<Engine::Collider> _shieldCollider;
    float _shieldCreateDuration = 1;
    Engine::Ease _shieldCreateEase = Engine::Ease::Linear;
    float _shieldDestroyDuration = 1;
    Engine::Ease _shieldDestroyEase = Engine::Ease::Linear;
    float _hitFlashInDuration = 0;
    float _hitFlashOutDuration = 0;
    Engine::Ease _hitFlashEase = Engine::Ease::Linear;
    Value _fill{"_Fill"};
    Value _damaged{"_Damaged"};
    Value _break{"_Break"};
};

}  // namespace Entities::Level
