/*
 * Flies pieces of a currency across the topmost UI layer to a counter. Send takes a piece from a
 * pool shared by template, or instantiates one if there are no pools, dresses it and starts a
 * tween sequence. The end of that sequence applies the currency update to the displayed value and
 * gives the piece back, so the number on the counter depends on each sequence being ended. HasRoom
 * lets callers check beforehand how crowded the layer is.
 */
#include "framework/economy/displays/FlyingCurrency.h"

#include "engine/draw/Camera.h"
#include "engine/math/Random.h"
#include "engine/objects/Instantiate.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "framework/core/pools/StageObjectPools.h"
#include "framework/core/presentation/FluentExtensions.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::Currencies {

using Core::AGame;
using Engine::Vector3;

void CurrencyChunk::SetAmount(int amount) {
    if (_text) _text->SetText(Utils::FormatHelper::FormatLargeNumber(amount));
}

void CurrencyChunk::Describe(Engine::TypeBuilder<CurrencyChunk>& type) {
    type.Base<CurrencyDefinitionDisplay>();
    type.Field<&CurrencyChunk::_text>();
}

// Inactive children don't count. With 99 active children there is room for one more, with 100
// there isn't.
bool CurrencyFlight::HasRoom(const Engine::StageObject& layer) {
    constexpr std::ptrdiff_t maxCount = 100;
    return std::ranges::count_if(layer.Children(), [](const auto& piece) { return piece->IsActive(); }) < maxCount;
}

// Returns the pool for the pieces of all counters that use the same template, or null if the game has no pools.
static Utils::StageObjectPools::Pool PoolOf(const Engine::StageObject& chunk) {
    auto* pools = AGame::Service<Utils::StageObjectPools>();
    if (!pools) return nullptr;
    std::string id = fmt::format("{} {}", chunk.Name(), chunk.Id().Number());  // the number makes it unique, because templates can have the same name
    // The first piece of a template creates the pool, and later ones find it under the same id.
    Utils::StageObjectPools::Pool pool = pools->GetPool(id);
    return pool ? pool : pools->CreatePool(id, &chunk, 0, false);
}

// Needs a WindowManager service. The callbacks capture copies of what they use and not the
// CurrencyFlight, so that one needn't outlive this call.
void CurrencyFlight::Send(const CurrencyUpdate& update, int amount, float delay, Engine::Action<> arrived) const {
    auto& windows = *AGame::Service<View::WindowManager>();
    Engine::RectTransform& layer = *windows.TopUI();
    Utils::StageObjectPools::Pool pool = PoolOf(Template);
    Engine::StageObject& chunk = pool ? pool->TakeOut(&layer.GetObject(), false) : Engine::Instantiate(Template, &layer.GetObject());
    Engine::Transform& transform = chunk.GetTransform();
    transform.SetPosition(From);
    // The piece starts at no size and grows during the burst. A pooled piece still has the scale
    // of its last flight.
    transform.SetLocalScale(Vector3(0));
    if (auto* look = chunk.GetComponent<CurrencyChunk>()) {
        look->SetCurrency(Currency.Get());
        look->SetAmount(amount);
    }
    // Any direction, 60 to 160 units away. An angle of 0 and a reach of 100 move the piece by
    // (100, 0, 0). The position must be set before, because the burst is added to it.
    float angle = Engine::Random::Range(0.f, 2 * std::numbers::pi_v<float>), reach = Engine::Random::Range(60.f, 160.f);
    Vector3 burstPosition = transform.LocalPosition() + Vector3(std::cos(angle), std::sin(angle), 0) * reach;
    // Translates the counter's position into the space of the top layer, since the counter may be
    // on a canvas with its own camera. Without a camera its position is taken as a screen position
    // already.
    auto counterPosition = [windows = Engine::Ref(&windows)](Engine::Transform& target) {
        const Engine::Camera* camera = Engine::Canvas::CameraOf(target.GetObject());
        Vector3 onScreen = camera ? camera->WorldToScreen(target.Position()) : target.Position();
        return windows ? windows->TransformScreenPositionToTopUI(onScreen, true) : target.Position();
    };
    // Burst and growth run together for 0.25 seconds, then the flight takes 0.45, so a piece
    // arrives 0.7 seconds after its delay.
    Engine::NewSequence()
        .Append(Engine::LocalMove(transform, burstPosition, 0.25f).SetEase(Engine::Ease::OutQuad))
        .Join(Engine::Scale(transform, Vector3(1), 0.25f).SetEase(Engine::Ease::OutBack))
        .Append(Core::FluentExtensions::DOMove(transform, Target, 0.45f, counterPosition).SetEase(Engine::Ease::InQuad))
        .SetDelay(delay)
        .SetUnscaled()
        .SetTarget(&transform)
        .OnStart([currency = Currency] {
            if (currency) Audio::ISoundManager::Play(currency->ChunkSpawnedSound());
        })
        .OnComplete(std::move(arrived))
        .OnKill([pool, chunk = Engine::Ref(&chunk), update] {
            update->ApplyToDisplayValue();  // happens also if the counter is destroyed before the piece arrives
            // The piece may have been destroyed with its layer by now, and only a living one can
            // go back to the pool.
            if (chunk && pool) pool->Recycle(*chunk);
            else Engine::Destroy(chunk.Get());
        });
}

}  // namespace Orvo::Currencies
