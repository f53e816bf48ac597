/*
 * Draws temporary lines in development builds: each call creates its own object with a
 * LineRenderer, and a coroutine destroys it later.
 */
#include "framework/core/presentation/DebugLines.h"

#include "engine/draw/world/Lines.h"
#include "engine/tasks/FrameWaits.h"

#ifndef NDEBUG
static Engine::Task<> RemoveLine(Engine::Ref<Engine::StageObject> line, float seconds) {
    if (seconds > 0) co_await Engine::Seconds(seconds);
    // With 0 seconds this is the only wait, so the line lasts until the end of the current frame.
    co_await Engine::EndOfFrame();
    Engine::Destroy(line.Get());
}

void Debug::DrawLine(const Engine::Vector3& start, const Engine::Vector3& end, const Engine::Color& color, float seconds) {
    auto& line = Engine::StageObject::Create("DebugLine").AddComponent<Engine::LineRenderer>();
    line.Points = {start, end};
    line.StartColor = line.EndColor = color;
    line.StartWidth = line.EndWidth = 0.02f;
    // The task isn't awaited, so DrawLine returns while the line still exists.
    RemoveLine(&line.GetObject(), seconds);
}

void Debug::DrawRay(const Engine::Vector3& start, const Engine::Vector3& direction, const Engine::Color& color, float seconds) {
    DrawLine(start, start + direction, color, seconds);
}
#endif
