/*
 * Builds a canvas of labelled cards once, then measures how long the painter takes to update and
 * prepare it while a chosen number of labels change. The application runs a single frame before
 * that, so the measured loop contains only the text changes and the painter's work.
 */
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

// Measures the CPU's work for one frame with 100 cards with a label each. The benchmark's argument is the number of labels whose text changes.
void DrawInterface(benchmark::State& state) {
    Application application;
    Screen::SetSize(540, 960);
    StageObject& canvas = StageObject::Create("canvas");
    canvas.AddComponent<Canvas>();
    Shape& card = Shape::Create(16, Color::White, {0.8f, 0.8f, 1, 1}).SetEdge(5, {0.3f, 0.3f, 0.6f, 1}).SetShadow(8, {0, 0, 0, 0.4f}, {0, -4});
    std::vector<Text*> labels;
    for (int i = 0; i < 100; ++i) {
        auto& image = StageObject::Create("card", &canvas).AddComponent<Image>();
        image.SetSprite(&card);
        RectTransform& rect = image.GetRectTransform();
        rect.SetAnchors({0, 0}, {0, 0});
        // Five columns and twenty rows fill the screen: card 99 is at 54 + 4 * 108 = 486 and 24 +
        // 19 * 48 = 936.
        rect.SetAnchoredPosition({54 + i % 5 * 108, 24 + i / 5 * 48});
        rect.SetSizeDelta({96, 40});
        auto& text = StageObject::Create("label", &image.GetObject()).AddComponent<Text>();
        text.SetFontSize(20);
        text.SetColor(Color::Black);
        text.GetRectTransform().Stretch();
        labels.push_back(&text);
    }
    application.Frame(0.016);
    Gpu::Device::Open();
    CanvasPainter& painter = CanvasPainter::Of(*canvas.GetComponent<Canvas>());
    int frame = 0;
    auto draw = [&] {
        ++frame;
        // 19 and 100 have no common divisor, so 100 changes reach each label once, and 5 changes
        // are spread out: labels 0, 19, 38, 57 and 76.
        for (int i = 0; i < state.range(0); ++i) labels[i * 19 % 100]->SetText(std::to_string(frame % 1000));
        painter.Update(true);
        painter.Prepare();
    };
    // The texts repeat after 1000 frames, so each number has been shown once before the
    // measurement starts.
    for (int i = 0; i < 1000; ++i) draw();
    for (auto _ : state) draw();
    Screen::SetSize(1080, 1920);
}
BENCHMARK(DrawInterface)->ArgName("changed")->Arg(0)->Arg(5)->Arg(100)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
