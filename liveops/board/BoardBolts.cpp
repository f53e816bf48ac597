/*
 * Sends a group of pooled lights from a source to the target, each on its own curve in the local
 * space of this component. Play computes the straight line and the sideways offset, Fly runs one
 * tween per light, and MoveBolt places the light for each fraction of the flight. Bolts and trail
 * images share one pool, and each goes back to it when its tween is killed. The tweens have this
 * component as their target, so disabling it ends them as well.
 */
#include "liveops/board/BoardBolts.h"

#include "engine/math/Random.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"

namespace Entities::Seasonality {

using Engine::Random;
using Engine::Transform;
using Engine::Vector3;

int BoardJackpotBolts::CountFor(int rewardValue) const {
    if (rewardValue <= 0 || _rewardPerExtraBolt <= 0) return _boltCount;
    // With 3 bolts, 500 per extra bolt and a maximum of 15, a reward of 1200 gives 3 + 2 = 5
    // bolts, and 10000 gives 15 instead of 23. The upper bound is never below _boltCount, because
    // std::clamp requires ordered bounds.
    return std::clamp(_boltCount + rewardValue / _rewardPerExtraBolt, _boltCount, std::max(_maxBolts, _boltCount));
}

void BoardJackpotBolts::Play(const Transform& source, int rewardValue) {
    if (!_target || !_boltTemplate || !IsActiveAndEnabled()) return;
    _lights.Initialize("bolt", _boltTemplate->GetObject(), 0, false);
    Vector3 from = GetTransform().InverseTransformPoint(source.Position()),
            towardsTarget = GetTransform().InverseTransformPoint(_target->Position()) - from;
    // Turning (x, y) by 90 degrees gives (-y, x), the direction across the flight. A source that
    // lies exactly on the target has no direction to normalize, so it gets no offset.
    Vector3 maxSidewaysOffset =
        glm::length(towardsTarget) > 0 ? glm::normalize(Vector3(-towardsTarget.y, towardsTarget.x, 0)) * _sidewaysSpread : Vector3(0);
    int count = CountFor(rewardValue);
    for (int i = 0; i < count; ++i) {
        // Spreads the bolts evenly from -1 to 1: five of them get -1, -0.5, 0, 0.5 and 1. A single
        // bolt takes the middle, which also avoids a division by zero.
        float sidewaysPosition = count == 1 ? 0 : static_cast<float>(i) / static_cast<float>(count - 1) * 2 - 1;
        Fly({from, towardsTarget, maxSidewaysOffset * (sidewaysPosition + Random::Range(-_randomness, _randomness))},
            _stagger * static_cast<float>(i));
    }
}

void BoardJackpotBolts::Fly(Flight flight, float delay) {
    Transform& bolt = SpawnLight(1).GetTransform();
    // Keeps the bolt invisible while it waits for its delay.
    bolt.SetLocalScale(Vector3(0));
    float duration = _duration * (1 + Random::Range(-_speedVariance, _speedVariance));
    auto move = [this, &bolt, flight, duration](float fraction) mutable {
        MoveBolt(bolt, flight, fraction);
        if (!_trail || fraction >= 1 || fraction < flight.nextTrailImage) return;
        // Turns the interval into a fraction of this flight: 0.03 / 1.1 is about 0.027. The lambda
        // is mutable because it advances its own copy of flight. One call leaves at most one
        // image, however far the fraction has jumped.
        flight.nextTrailImage = fraction + _trailEvery / duration;
        SpawnTrailImage(bolt);
    };
    RecycleAfter(Engine::Animate(0, 1, duration, move).SetEase(_ease).SetDelay(delay), bolt.GetObject());
}

void BoardJackpotBolts::MoveBolt(Transform& bolt, const Flight& flight, float fraction) const {
    // The factor 2f(1 - f) peaks at 0.5 halfway, so this curve strays from the line by half of
    // sideways at most. The direction is the derivative of the position.
    Vector3 position = flight.from + flight.toTarget * fraction + flight.sideways * (2 * fraction * (1 - fraction));
    Vector3 direction = flight.toTarget + flight.sideways * (2 - 4 * fraction);
    if (_elliptical) {
        float sine = std::sin(std::numbers::pi_v<float> * fraction), cosine = std::cos(std::numbers::pi_v<float> * fraction);
        // Half an ellipse: at fraction 0.5 the cosine is 0 and the sine is 1, which gives the
        // middle of the line plus all of sideways. The direction leaves out the common factor pi,
        // since only its angle is used.
        position = flight.from + flight.toTarget * ((1 - cosine) / 2) + flight.sideways * sine;
        direction = flight.toTarget * (sine / 2) + flight.sideways * cosine;
    }
    bolt.SetLocalPosition(position);
    // A size curve that dips below 0 would otherwise mirror the light.
    bolt.SetLocalScale(Vector3(_maxScale * std::max(_sizeCurve.Evaluate(fraction), 0.0f)));
    if (_orientToPath) bolt.SetLocalRotation(Engine::FromEuler({0, 0, glm::degrees(std::atan2(direction.y, direction.x)) + _orientOffset}));
}

void BoardJackpotBolts::SpawnTrailImage(const Transform& bolt) {
    Engine::Graphic& trailImage = SpawnLight(_trailAlpha);
    trailImage.GetTransform().SetLocalPosition(bolt.LocalPosition());
    trailImage.GetTransform().SetLocalRotation(bolt.LocalRotation());
    trailImage.GetTransform().SetLocalScale(bolt.LocalScale());
    trailImage.GetObject().SetAsFirstSibling();
    RecycleAfter(Engine::Animate(trailImage, &Engine::Graphic::Alpha, &Engine::Graphic::SetAlpha, 0, _trailFade), trailImage.GetObject());
}

Engine::Graphic& BoardJackpotBolts::SpawnLight(float alpha) {
    auto& light = *_lights.TakeOut(&GetObject(), false).GetComponent<Engine::Graphic>();
    light.SetAlpha(alpha);
    return light;
}

void BoardJackpotBolts::RecycleAfter(Engine::Tween& tween, Engine::StageObject& light) {
    // Recycling depends on the kill and not on completion, so a flight that is cut short gives its
    // light back too. The Ref is tested because the light may be gone by then.
    tween.SetUnscaled().SetSubject(light).SetTarget(this).OnKill([this, light = Engine::Ref(&light)] {
        if (light) _lights.Recycle(*light);
    });
}

void BoardJackpotBolts::Describe(Engine::TypeBuilder<BoardJackpotBolts>& type) {
    using Self = BoardJackpotBolts;
    type.Field<&Self::_target>().Needed();
    type.Field("bolt", &Self::_boltTemplate).Needed();
    type.Field<&Self::_boltCount>().Between(0, 100);
    type.Field<&Self::_rewardPerExtraBolt>();
    type.Field<&Self::_maxBolts>().Between(0, 100);
    type.Field<&Self::_duration>().Between(0.05, 10);
    // Staying below 1 keeps the duration in Fly positive: it is multiplied by at least 1 - 0.9 =
    // 0.1, and the trail divides by it.
    type.Field<&Self::_speedVariance>().Between(0, 0.9);
    type.Field<&Self::_stagger>().Between(0, 10);
    type.Fields<&Self::_ease, &Self::_elliptical, &Self::_sidewaysSpread>();
    type.Field<&Self::_randomness>().AtLeast(0);
    type.Fields<&Self::_orientToPath, &Self::_orientOffset, &Self::_maxScale, &Self::_sizeCurve, &Self::_trail>();
    type.Field<&Self::_trailEvery>().Between(0.01, 10);
    type.Field<&Self::_trailFade>().Between(0, 10);
    type.Field<&Self::_trailAlpha>().Between(0, 1);
}

}  // namespace Entities::Seasonality
