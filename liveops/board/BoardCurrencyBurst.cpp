/*
 * Splits an amount into pieces and flies each one to the target as a pooled chunk, with a fixed
 * interval between their starts. One sequence per chunk combines movement, scaling and the fade of
 * its icon, and its kill callback gives the chunk back to the pool. Disabling the component kills
 * the sequences, which have it as their target.
 */
#include "liveops/board/BoardCurrencyBurst.h"

#include "engine/math/Random.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/core/presentation/FluentExtensions.h"
#include "framework/core/sound/ISoundManager.h"

namespace Entities::Seasonality {

using Engine::Vector3;

std::vector<int> BoardCurrencyBurst::Split(int amount, int desiredPieces) {
    // Rounding up keeps the number of pieces within the limit: 100 in 16 pieces gives size 7, so
    // 14 pieces, of which the last has 7 + 2 = 9. An amount of 5 gives five pieces of 1, and zero
    // or less gives none.
    int size = desiredPieces > 0 ? std::max((amount + desiredPieces - 1) / desiredPieces, 1) : 1;
    std::vector<int> pieces(std::max(amount, 0) / size, size);
    if (!pieces.empty()) pieces.back() += amount % size;
    return pieces;
}

void BoardCurrencyBurst::Play(const Engine::Transform& source, int amount, Orvo::Currencies::ABaseCurrencyDefinition* currency) {
    if (!_target || !_chunkTemplate || !IsActiveAndEnabled()) return;
    _chunks.Initialize("chunk", _chunkTemplate->GetObject(), 0, false);
    float delay = 0;
    for (int pieceAmount : Split(amount, _desiredChunkCount)) {
        LaunchChunk(source.Position(), pieceAmount, currency, delay);
        delay += _interval;
    }
}

void BoardCurrencyBurst::LaunchChunk(const Vector3& from, int amount, Orvo::Currencies::ABaseCurrencyDefinition* currency, float delay) {
    // Play takes out all chunks at once, so later ones already wait at the source until their
    // delay is over.
    Engine::StageObject& chunk = _chunks.TakeOut(&GetObject(), false);
    chunk.GetTransform().SetPosition(from);
    chunk.GetTransform().SetLocalScale(Vector3(_fromScale));
    auto& chunkDisplay = *chunk.GetComponent<Orvo::Currencies::CurrencyChunk>();
    chunkDisplay.SetCurrency(currency);
    chunkDisplay.SetAmount(amount);
    // The random sign bends the curve to either side. The scale converts the amplitude to world
    // size, to match the world position set above.
    float curveHeight = Engine::Random::Range(-_amplitude, _amplitude) * GetTransform().LossyScale().x;
    auto& flight = Engine::NewSequence();
    flight.Append(Orvo::Core::FluentExtensions::DOMoveParabola(chunk.GetTransform(), *_target, {0, 0, 1}, curveHeight, _duration).SetEase(_moveEase));
    flight.Join(Scale(chunk.GetTransform(), Vector3(_toScale), _duration).SetEase(_scaleEase));
    if (Engine::Image* icon = chunkDisplay.Icon()) {
        // Hides the icon during the delay too, since the fade begins only with the sequence.
        icon->SetAlpha(0);
        flight.Join(Engine::Animate(*icon, &Engine::Image::Alpha, &Engine::Image::SetAlpha, 1, _fadeInDuration));
    }
    // Delays the sequence as a whole, so its parts stay together. With an interval of 0.03 the
    // third chunk starts after 0.06.
    flight.SetDelay(delay).SetUnscaled().SetSubject(chunk).SetTarget(this);
    // Played when the chunk sets off and not when it is created, or all the sounds would come at
    // once.
    flight.OnStart([currency] {
        if (currency) Orvo::Audio::ISoundManager::Play(currency->ChunkSpawnedSound());
    });
    // The chunk may have been destroyed before its sequence is killed, hence the test of the Ref.
    flight.OnKill([this, chunk = Engine::Ref(&chunk)] {
        if (chunk) _chunks.Recycle(*chunk);
    });
}

void BoardCurrencyBurst::Describe(Engine::TypeBuilder<BoardCurrencyBurst>& type) {
    using Self = BoardCurrencyBurst;
    type.Field<&Self::_target>().Needed();
    type.Field("chunk", &Self::_chunkTemplate).Needed();
    type.Field<&Self::_desiredChunkCount>().Between(0, 100);
    type.Field<&Self::_interval>().Between(0, 10);
    type.Field<&Self::_duration>().Between(0.05, 10);
    type.Field<&Self::_amplitude>().AtLeast(0);
    type.Field<&Self::_fadeInDuration>().Between(0, 10);
    type.Fields<&Self::_fromScale, &Self::_toScale, &Self::_moveEase, &Self::_scaleEase>();
}

}  // namespace Entities::Seasonality
