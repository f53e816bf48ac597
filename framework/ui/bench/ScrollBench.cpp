/*
 * Measures jumps in a recycling list and fails if one of them allocates memory. The list is built
 * from templates written for the run, and the number of rows is the benchmark's argument.
 */
#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"

// Defined in WindowBench.cpp, whose operator new increases it, so both files must be linked into
// the same program.
extern std::size_t allocations;

namespace Orvo::CustomUI {
namespace {

class PlainRows : public Engine::Component, public IRecyclingListSource {
public:
    int RowCount() const override { return count; }
    void ShowRow(int, Engine::StageObject&) override {}
    int count = 0;
};
const Engine::Described<PlainRows> described;

// Measures a frame in which all visible rows are replaced. It must not allocate memory, and must take as long for 10,000 rows as for 100.
void ScrollList(benchmark::State& state) {
    Engine::ContentFolder content;
    content.Write("templates/row.json", R"({"name": "Row", "components": [{"$type": "RectTransform", "size": [300, 100]}]})");
    content.Write("templates/list.json", R"({"name": "List", "components": [{"$type": "RectTransform", "size": [300, 1000]},
        {"$type": "ScrollRect", "content": "#List/Content"}, {"$type": "RecyclingList", "template": "templates/row"}, "PlainRows"],
        "children": [{"name": "Content", "components": ["RectTransform"]}]})");
    Engine::Application application;
    Engine::Assets::Forget();
    auto& object = Engine::Instantiate(Engine::Assets::GetTemplate("templates/list"));
    auto& list = *object.GetComponent<RecyclingList>();
    auto& rows = *object.GetComponent<PlainRows>();
    rows.count = static_cast<int>(state.range(0));
    list.SetSource(&rows);

    int row = 0;
    // Rows are 100 high and the list is 1000, so about 10 are visible and a step of 13 replaces
    // them all. With 100 rows the start wraps at 80: 78 is followed by 91 % 80 = 11. The last
    // start, 79, still leaves 21 rows to fill the list. The row count must be above 20.
    auto scroll = [&] { list.JumpTo(row = (row + 13) % (rows.count - 20)); };
    // These jumps aren't counted, so that buffers can grow to their final size first.
    for (int i = 0; i < 100; ++i) scroll();
    std::size_t allocated = 0;
    for (auto _ : state) {
        std::size_t before = allocations;
        scroll();
        allocated += allocations - before;
    }
    if (allocated > 0) state.SkipWithError("Memory was allocated");
}
BENCHMARK(ScrollList)->Arg(100)->Arg(10000);

}  // namespace
}  // namespace Orvo::CustomUI
