/*
 * Finds shown texts that a player could hardly read and describes each problem in a sentence.
 * Whether a text fits is measured in its own units, its place and overlaps in pixels of the
 * screen, and its letter size in units of the layout. Each text is compared with those visited
 * before it, so a pair is told once.
 */
#include "app/UnreadableTexts.h"

#include "engine/Screen.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Text.h"

namespace App {

using namespace Engine;

namespace {

// Smaller differences are within a letter's own edges, and a line has room above and below its letters.
constexpr float Tolerance = 8;
// A share of the font size. It is both the height that a text may lack and the height that InkOf
// takes off.
constexpr float SpareLine = 0.6f;
constexpr float VisiblePart = 0.3f;
constexpr float SmallestLetters = 31;  // 11 points on a small phone, but for a rounding
constexpr Vector2 Layout{1080, 1920};  // in whose units sizes are told

struct SeenText {
    std::string text;
    Rect ink;  // on the screen, where it isn't scrolled away
};

// Converts a part from the element's own units to pixels. If an element 200 wide covers 100
// pixels, the scale is 0.5, and a part that begins 50 from its left edge begins 25 pixels from it
// on the screen. The lower limit of 1 avoids a division by zero.
Rect OnScreen(const RectTransform& element, const Rect& part) {
    auto corners = element.WorldCorners();
    Rect whole = Rect::FromCorners(Vector2(corners[0]), Vector2(corners[2]));
    Vector2 scale = whole.size / glm::max(element.Size(), Vector2(1));
    return {whole.min + (part.min - element.GetRect().min) * scale, part.size * scale};
}

Vector2 NeededSize(const Text& text, const Vector2& room) {
    // Text that shrinks is measured at its smallest size. With sizes 20 and 40 this is 0.5, so a
    // room 300 wide is measured as 600 at full size and the result is halved. That way the lines
    // break as they would in small letters.
    float smallest = text.IsAutoSize() ? text.MinFontSize() / text.FontSize() : 1;
    return text.PreferredSize(text.Wraps() ? room.x / smallest : std::numeric_limits<float>::infinity()) * smallest;
}

// Where its letters are, at the size that it takes.
Rect InkOf(const Text& text) {
    Rect room = text.GetRectTransform().GetRect();
    Vector2 size = text.PreferredSize(text.Wraps() ? room.size.x : std::numeric_limits<float>::infinity());
    if (text.IsAutoSize()) size = glm::min(size, room.size);
    // Alignment 0 puts the ink at the left edge, 1 in the middle and 2 at the right. The vertical
    // value is turned round because y points up, so 0 is the top.
    Vector2 part(static_cast<float>(text.Alignment()) / 2, 1 - static_cast<float>(text.GetVerticalAlignment()) / 2);
    Vector2 spare(0, std::min(size.y, text.FontSize()) * SpareLine / 2);
    return {room.min + (room.size - size) * part + spare, size - spare * 2.f};
}

// Starts with the screen and cuts it down by the mask of the object and of each parent, so nested
// scroll areas all count.
Rect Window(const StageObject& object) {
    Rect seen{{0, 0}, Screen::Size()};
    for (const StageObject* each = &object; each; each = each->Parent()) {
        if (auto* mask = each->GetComponent<RectMask>()) seen = seen.Common(OnScreen(*As<RectTransform>(&mask->GetTransform()), mask->Area()));
    }
    return seen;
}

// After all that makes it smaller.
float SizeOnScreen(const Text& text) {
    Vector2 room = text.GetRectTransform().Size(), full = text.PreferredSize(text.Wraps() ? room.x : std::numeric_limits<float>::infinity());
    // The tighter direction decides: a text of 400 x 50 in a room of 200 x 50 gets 0.5. The next
    // line keeps it from going below the minimum font size.
    float part = text.IsAutoSize() && full.x > 0 && full.y > 0 ? std::min({1.0f, room.x / full.x, room.y / full.y}) : 1;
    float size = std::max(text.FontSize() * part, text.IsAutoSize() ? text.MinFontSize() : 0);
    auto corners = text.GetRectTransform().WorldCorners();
    float unit = std::min(Screen::Size().x / Layout.x, Screen::Size().y / Layout.y);
    // Width in pixels divided by own width gives the scale of all parents. On a screen of 540 x
    // 1200 the unit is 0.5, so size 40 in an element 300 wide that covers 150 pixels stays 40.
    return size * glm::distance(corners[0], corners[3]) / std::max(1.0f, room.x) / unit;
}

bool IsShown(const Text& text) {
    if (!text.IsActiveAndEnabled() || text.GetText().empty() || text.Alpha() < VisiblePart) return false;
    for (const StageObject* each = &text.GetObject(); each; each = each->Parent()) {
        auto* group = each->GetComponent<CanvasGroup>();
        if (group && group->Alpha() < VisiblePart) return false;
    }
    return true;
}

float AreaOf(const Rect& rect) { return rect.size.x * rect.size.y; }

}  // namespace

std::vector<std::string> FindUnreadableTexts(const StageObject& root) {
    std::vector<std::string> found;
    std::vector<SeenText> seen;
    Rect safe = Screen::SafeArea();
    root.ForEachInChildren<Text>(false, [&](const Text& text) {
        if (!IsShown(text)) return;
        Vector2 room = text.GetRectTransform().Size(), need = NeededSize(text, room);
        Rect ink = OnScreen(text.GetRectTransform(), InkOf(text)), visible = ink.Common(Window(text.GetObject()));
        // Text that is wholly scrolled away or masked is neither judged nor compared with others.
        if (visible.IsEmpty()) return;
        // Wrapped text can only lack height, since its width follows the room. At font size 40, a
        // room 50 high accepts up to 74.
        if (room.x > 0 && (need.y > room.y + text.FontSize() * SpareLine || (!text.Wraps() && need.x > room.x + Tolerance))) {
            found.push_back(fmt::format("'{}' needs {:.0f} x {:.0f} and has {:.0f} x {:.0f}", text.GetText(), need.x, need.y, room.x, room.y));
        }
        if (AreaOf(visible.Common(safe)) < AreaOf(visible) * 0.95f)
            found.push_back(fmt::format("'{}' lies beyond the edge, or under the notch", text.GetText()));
        if (float size = SizeOnScreen(text); size < SmallestLetters) found.push_back(fmt::format("'{}' is only {:.0f} high", text.GetText(), size));
        for (const SeenText& other : seen) {
            float common = AreaOf(other.ink.Common(visible));
            // Measured against the smaller of the two, so that a short word under a long paragraph
            // is noticed: with areas 2000 and 400, more than 60 in common is too much.
            if (common > 0.15f * std::min(AreaOf(other.ink), AreaOf(visible)))
                found.push_back(fmt::format("'{}' lies over '{}'", text.GetText(), other.text));
        }
        seen.push_back({text.GetText(), visible});
    });
    return found;
}

}  // namespace App
