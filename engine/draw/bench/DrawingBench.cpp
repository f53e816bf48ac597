#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/draw/Shape.h"
#include "engine/objects/StageObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasPainter.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace Engine {
namespace {

// 100 cards with a label each, on a full background: a frame of 60 a second may take 16 ms.
void DrawTwoHundredElements(benchmark::State& state) {
    Application application;
    Screen::SetSize(540, 960);
    StageObject& canvas = StageObject::Create("canvas");
    canvas.AddComponent<Canvas>();
    auto& background = canvas.AddComponent<Image>();
    background.SetSprite(&Shape::Create(0, {0.2f, 0.3f, 0.8f, 1}, {0.1f, 0.1f, 0.3f, 1}));
    Shape& card = Shape::Create(16, Color::White, {0.8f, 0.8f, 1, 1}).SetEdge(5, {0.3f, 0.3f, 0.6f, 1}).SetShadow(8, {0, 0, 0, 0.4f}, {0, -4});
    for (int i = 0; i < 100; ++i) {
        auto& image = StageObject::Create("card", &canvas).AddComponent<Image>();
        image.SetSprite(&card);
        RectTransform& rect = image.GetRectTransform();
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetAnchoredPosition({54 + i % 5 * 108, 24 + i / 5 * 48});
        rect.SetSizeDelta({96, 40});
        auto& text = StageObject::Create("label", &image.GetObject()).AddComponent<Text>();
        text.SetText("Card " + std::to_string(i));
        text.SetFontSize(20);
        text.SetColor(Color::Black);
        text.GetRectTransform().Stretch();
    }
    application.Frame(0.016);
    Surface surface(540, 960);
    for (auto _ : state) CanvasPainter(surface).PaintAll();
    Screen::SetSize(1080, 1920);
}
BENCHMARK(DrawTwoHundredElements)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
