#pragma once

#include "engine/tasks/Task.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/pools/PooledObjects.h"
#include "framework/saving/variables/DevicePrefsVariables.h"
#include "framework/ui/Fwd.h"

namespace Entities::Global {

// Shows particles where the player taps, but not for drags.
class TapParticleController : public Engine::Component {
public:
    static constexpr double TAP_TIME = 0.15;
    static constexpr float DRAG_INCHES = 0.5f;
    static constexpr double PARTICLE_TIME = 2;
    static void Describe(Engine::TypeBuilder<TapParticleController>& type);

    bool TapParticleEnabled() const { return !_tapParticleEnabledVariable || _tapParticleEnabledVariable->GetValue(); }
    void SetTapParticleEnabled(bool enabled);

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    void TryShowTap(int pointer);
    Engine::Task<> ShowTap(int pointer, Engine::Vector2 position);
    bool ShowsParticles(int pointer) const;

    Engine::Ref<Engine::StageObject> _tapParticlePrefab;
    Engine::Ref<Engine::RectTransform> _parent;
    Engine::Ref<Orvo::DataStructures::DevicePrefsBoolVariable> _tapParticleEnabledVariable;
    // On these screens, only taps on UI elements show particles. While a window is open, this applies to all screens.
    std::vector<Engine::Ref<Orvo::View::ScreenDefinition>> _screensWithOnlyOverUI;
    Orvo::Utils::PooledObjects _pool;
    bool _wasMouseHeld = false;
};

}  // namespace Entities::Global
