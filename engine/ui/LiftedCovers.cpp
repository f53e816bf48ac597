#include "engine/ui/LiftedCovers.h"

#include "engine/Time.h"
#include "engine/input/EventSystem.h"
#include "engine/ui/CanvasOrder.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/ScreenRect.h"

namespace Engine {

namespace {

constexpr double Moment = 0.3;  // the time in seconds for which taps are blocked; players can't notice new buttons and choose one within this time
constexpr double TimeToRead = 1.5;  // the time in seconds for which taps on prices are blocked in a window that opened automatically

struct LiftedCover {
    double time;
    Rect area;
    CanvasPlace place;
    Ref<const StageObject> object;
    double priceDelay;  // in seconds

    bool IsYoungerThan(double age) const { return Time::UnscaledNow() - time < age; }
    bool IgnoresTap(const StageObject& other) const {
        const Canvas* canvas = CanvasOrder::SortedAbove(other);
        if (!canvas) return true;  // objects in the world are below all canvases
        CanvasPlace below(*canvas);
        if (below.canvas == place.canvas) return !object || CanvasOrder::ComesBefore(other, *object);
        return below.Key() < place.Key();
    }
};

std::vector<LiftedCover> liftedCovers;

const Graphic* FindTouchable(const StageObject& object) {
    const auto* graphic = object.GetComponent<Graphic>();
    bool wasSeen = graphic && Is<RectTransform>(&object.GetTransform());  // elements that are still being created have no RectTransform yet
    if (wasSeen && graphic->IsEnabled() && graphic->IsRaycastTarget()) return graphic;
    for (const auto& child : object.Children()) {
        const Graphic* found = child->IsActive() ? FindTouchable(*child) : nullptr;
        if (found) return found;
    }
    return nullptr;
}

}  // namespace

// Blocks taps in the cover's area on everything below it. If object is null, also on all other elements of its canvas and on the cover itself.
static void Remember(const StageObject& cover, const StageObject* object, double priceDelay) {
    const Graphic* ground = FindTouchable(cover);
    const Canvas* canvas = ground ? CanvasOrder::SortedAbove(cover) : nullptr;
    if (!canvas) return;
    std::erase_if(liftedCovers, [](const LiftedCover& cover) { return !cover.IsYoungerThan(cover.priceDelay); });
    liftedCovers.push_back({Time::UnscaledNow(), ScreenRect(ground->GetRectTransform()), CanvasPlace(*canvas), object, priceDelay});
}

void LiftedCovers::Add(const StageObject& cover) { Remember(cover, &cover, Moment); }
static void RememberArrival(const StageObject& arrival, double priceDelay) {
    Remember(arrival, nullptr, priceDelay);
    EventSystem::ForgetCoveredTaps();
}
void LiftedCovers::AddArrival(const StageObject& arrival) { RememberArrival(arrival, Moment); }
void LiftedCovers::AddAutomaticWindow(const StageObject& window) { RememberArrival(window, TimeToRead); }

bool LiftedCovers::IgnoresTap(const StageObject& object, const Vector2& screenPoint, bool isPrice) {
    return std::ranges::any_of(liftedCovers, [&](const LiftedCover& cover) {
        return cover.IsYoungerThan(isPrice ? cover.priceDelay : Moment) && cover.area.Contains(screenPoint) && cover.IgnoresTap(object);
    });
}

void LiftedCovers::Forget() { liftedCovers.clear(); }

}  // namespace Engine
