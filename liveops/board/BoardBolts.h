#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Graphic.h"
#include "framework/core/pools/PooledObjects.h"

namespace Entities::Seasonality {

// Lights that fly to a target on curves and leave a fading trail. A larger reward has more lights.
class BoardJackpotBolts : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardJackpotBolts>& type);
    void Play(const Engine::Transform& source, int rewardValue);
    int CountFor(int rewardValue) const;

protected:
    void OnDisable() override { Engine::Tweens::KillTarget(this); }

private:
    struct Flight {
        Engine::Vector3 from, toTarget, sideways;  // sideways is the largest distance from the straight line
        float nextTrailImage = 0;                  // fraction of the flight (0 to 1) at which the next image of the trail appears
    };
    void Fly(Flight flight, float delay);
    void MoveBolt(Engine::Transform& bolt, const Flight& flight, float fraction) const;
    void SpawnTrailImage(const Engine::Transform& bolt);
    Engine::Graphic& SpawnLight(float alpha);
    void RecycleAfter(Engine::Tween& tween, Engine::StageObject& light);

    Engine::Ref<Engine::Transform> _target;
    Engine::Ref<Engine::Graphic> _boltTemplate;
    int _boltCount = 3;
    int _rewardPerExtraBolt = 500;
    int _maxBolts = 15;
    float _duration = 1.1f;
    float _speedVariance = 0.15f;
    float _stagger = 0;
    Engine::Ease _ease = Engine::Ease::InQuad;
    bool _elliptical = true;
    float _sidewaysSpread = 220;
    float _randomness = 0.25f;
    bool _orientToPath = true;
    float _orientOffset = 0;
    float _maxScale = 0.35f;
    Engine::AnimationCurve _sizeCurve{{{0, 0}, {0.5f, 1}, {1, 0}}};
    bool _trail = true;
    float _trailEvery = 0.03f;
    float _trailFade = 0.35f;
    float _trailAlpha = 0.5f;
    Orvo::Utils::PooledObjects _lights;
};

}  // namespace Entities::Seasonality
