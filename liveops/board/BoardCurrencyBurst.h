#pragma once

#include "engine/tween/Tween.h"
#include "framework/core/pools/PooledObjects.h"
#include "framework/economy/displays/FlyingCurrency.h"

namespace Entities::Seasonality {

// Pieces of a currency that fly to a counter. Only an effect: it grants nothing.
class BoardCurrencyBurst : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardCurrencyBurst>& type);
    void Play(const Engine::Transform& source, int amount, Orvo::Currencies::ABaseCurrencyDefinition* currency);
    // Returns the amount of each piece. Returns at most desiredPieces pieces; the last one contains the remainder. If desiredPieces is 0, each
    // piece has the amount 1.
    static std::vector<int> Split(int amount, int desiredPieces);

protected:
    void OnDisable() override { Engine::Tweens::KillTarget(this); }

private:
    void LaunchChunk(const Engine::Vector3& from, int amount, Orvo::Currencies::ABaseCurrencyDefinition* currency, float delay);

    Engine::Ref<Engine::Transform> _target;
    Engine::Ref<Orvo::Currencies::CurrencyChunk> _chunkTemplate;
    int _desiredChunkCount = 16;
    float _interval = 0.03f;
    float _duration = 1.1f;
    float _amplitude = 1;  // largest distance of a piece's curve from the straight line, to either side
    float _fadeInDuration = 0.2f;
    float _fromScale = 2.5f;
    float _toScale = 1.2f;
    Engine::Ease _moveEase = Engine::Ease::InBack;
    Engine::Ease _scaleEase = Engine::Ease::InOutSine;
    Orvo::Utils::PooledObjects _chunks;
};

}  // namespace Entities::Seasonality
