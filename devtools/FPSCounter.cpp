/*
 * Measures the frame rate over a ring of recent frames and shows the average as text. The counter
 * writes one rate per frame and derives its three figures from the whole ring; the display reads
 * the average from the counter on the same object twice a second.
 */
#include "devtools/FPSCounter.h"

#include <numeric>

#include "engine/Time.h"
#include "engine/input/Input.h"
#include "engine/math/Random.h"
#include "engine/math/Truncate.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"

namespace Orvo::External {

void FPSCounter::OnFrame() {
    // The first frame fills the ring, and a changed range starts it afresh. The zeros count until
    // they are replaced: after 30 of 60 frames at 60 fps, the average is 30. The minimum of 1
    // keeps the modulo below from dividing by zero.
    if (std::ssize(_rates) != _frameRange) {
        _frameRange = std::max(_frameRange, 1);
        _rates.assign(_frameRange, 0);
        _next = 0;
    }
    double seconds = Engine::Time::UnscaledDelta();
    _rates[_next] = seconds > 0 ? Engine::Truncate<int>(1 / seconds) : 0;
    _next = (_next + 1) % _rates.size();
    _averageFPS = static_cast<int>(std::accumulate(_rates.begin(), _rates.end(), std::int64_t{0}) / std::ssize(_rates));
    _highestFPS = *std::ranges::max_element(_rates);
    _lowestFPS = *std::ranges::min_element(_rates);
}

void FPSDisplay::OnFrame() {
    auto& rect = Engine::RectTransform::Of(GetObject());
    // Checked in each frame, before the early return, so that the display avoids the pointer
    // without waiting for the next text update.
    if (rect.ContainsScreenPoint(Engine::Input::MousePosition(), Engine::Canvas::CameraOf(GetObject()))) Jump();
    if (Engine::Time::Now() <= _nextUpdate) return;
    _nextUpdate = Engine::Time::Now() + 0.5;
    _text->SetText(fmt::format("fps: {}", GetObject().GetComponent<FPSCounter>()->AverageFPS()));
}

void FPSDisplay::Jump() {
    auto randomPosition =
        Engine::Random::Separately([] { return Engine::Vector2(Engine::Random::Range(0.1f, 0.9f), Engine::Random::Range(0.1f, 0.9f)); });
    Engine::RectTransform::Of(GetObject()).SetAnchors(randomPosition, randomPosition);
}

void FPSCounter::Describe(Engine::TypeBuilder<FPSCounter>& type) { type.Field<&FPSCounter::_frameRange>(); }
void FPSDisplay::Describe(Engine::TypeBuilder<FPSDisplay>& type) { type.Field<&FPSDisplay::_text>().Needed(); }

}  // namespace Orvo::External
