#include "workshop/UnreadableTexts.h"

#include <regex>

#include "engine/Screen.h"
#include "engine/draw/gpu/Target.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Mask.h"
#include "engine/ui/ScreenDrawing.h"
#include "engine/ui/ScreenRect.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Text.h"
#include "framework/ui/widgets/scrolling/ScrollVisualizationDisplay.h"
#include "workshop/Touchables.h"

namespace App {

using namespace Engine;

namespace {

// Ignores differences within the blurred edges of letters, and the space above and below the letters of a line.
constexpr float Tolerance = 8;
constexpr float SpareLine = 0.6f;
// A single line may exceed its box by BoxTolerance; several lines must leave MarginOfLines free, because they otherwise seem to exceed the box.
constexpr float BoxTolerance = 4, MarginOfLines = 8;
constexpr float SpaceAtScreenEdge = 20;
constexpr float SmallestLetters = 31;  // 11 points on a small phone, slightly rounded
constexpr float LargeLetters = 54;
// The minimum contrast: how many times brighter or darker the letters are than the background.
constexpr float FaintestLetters = 4.5f, FaintestLargeLetters = 3;

struct SeenText {
    std::string text;
    Rect lettersArea;  // the area that the visible letters cover on the screen
};

Rect OnScreen(const RectTransform& element, const Rect& part) {
    auto corners = element.WorldCorners();
    Rect elementArea = Rect::FromCorners(glm::min(Vector2(corners[0]), Vector2(corners[2])), glm::max(Vector2(corners[0]), Vector2(corners[2])));
    Vector2 scale = elementArea.size / glm::max(element.Size(), Vector2(1));
    return {elementArea.min + (part.min - element.GetRect().min) * scale, part.size * scale};
}

Vector2 NeededSize(const Text& text, const Vector2& room) {
    float smallest = text.IsAutoSize() ? text.MinFontSize() / text.FontSize() : 1;
    return text.PreferredSize(text.Wraps() ? room.x / smallest : std::numeric_limits<float>::infinity()) * smallest;
}

// Returns the area of the letters, relative to the text's rectangle. Considers that the text may shrink to fit.
Rect LettersAreaOf(const Text& text) {
    Rect box = text.GetRectTransform().GetRect();
    float scale = text.IsAutoSize() ? text.ShownSize() / std::max(text.FontSize(), text.MaxFontSize()) : 1;
    Vector2 size = text.PreferredSize(text.Wraps() ? box.size.x / scale : std::numeric_limits<float>::infinity()) * scale;
    if (text.Overflow() == TextOverflow::Ellipsis) size = glm::min(size, box.size);
    Vector2 part(static_cast<float>(text.Alignment()) / 2, 1 - static_cast<float>(text.GetVerticalAlignment()) / 2);
    Vector2 spare(0, std::min(size.y, text.ShownSize()) * SpareLine / 2);
    return {box.min + (box.size - size) * part + spare, size - spare * 2.f};
}

// Returns the nearest box behind the text, such as its button, or null. Outlined letters may hang over an edge, as below an icon.
const Image* BoxOf(const Text& text, const Rect& lettersArea) {
    if (text.OutlineWidth() > 0) return nullptr;
    for (const StageObject* ancestor = text.GetObject().Parent(); ancestor; ancestor = ancestor->Parent()) {
        auto* image = ancestor->GetComponent<Image>();
        bool isBox = image && image->IsActiveAndEnabled() && image->ShownSprite() && image->Alpha() >= LowestAlpha;
        if (isBox && ScreenRect(image->GetRectTransform()).Contains(lettersArea.Center())) return image;
    }
    return nullptr;
}

bool LeavesBox(const Text& text, const Rect& lettersArea) {
    const Image* box = BoxOf(text, lettersArea);
    if (!box) return false;
    Rect boxArea = ScreenRect(box->GetRectTransform());
    Vector2 excess = glm::max(boxArea.min - lettersArea.min, lettersArea.Max() - boxArea.Max()) / PixelsPerUnit();
    bool hasLines = lettersArea.size.y / PixelsPerUnit() > text.ShownSize() * 1.5f;
    return excess.x > BoxTolerance || excess.y > (hasLines ? -MarginOfLines : BoxTolerance);
}

// Returns true if a mask hides a part of the object, and the player can't scroll to it. Columns that unfold hide their lower elements on purpose.
bool IsCutOff(const StageObject& object, const Rect& textArea) {
    auto* mask = object.GetComponentInParent<RectMask>();
    if (!mask) return false;
    auto* list = object.GetComponentInParent<ScrollRect>();
    if (list && &mask->GetObject() != &list->Viewport().GetObject()) list = nullptr;
    if (!list && !object.GetComponent<Text>()) return false;  // decoration
    Rect view = OnScreen(*As<RectTransform>(&mask->GetTransform()), mask->Area());
    Vector2 hidden = (textArea.size - view.Common(textArea).size) / PixelsPerUnit();
    return !view.Common(textArea).IsEmpty() &&
           ((hidden.x > Tolerance && !(list && list->Scrolls(Axis::Horizontal))) || (hidden.y > Tolerance && list && !list->Scrolls(Axis::Vertical)));
}

Rect VisibleAreaAt(const StageObject& object) {
    Rect visibleArea{{0, 0}, Screen::Size()};
    for (const StageObject* ancestor = &object; ancestor; ancestor = ancestor->Parent()) {
        if (auto* mask = ancestor->GetComponent<RectMask>())
            visibleArea = visibleArea.Common(OnScreen(*As<RectTransform>(&mask->GetTransform()), mask->Area()));
    }
    return visibleArea;
}

bool IsVisible(const Graphic& graphic) {
    if (!graphic.IsActiveAndEnabled() || graphic.Alpha() < LowestAlpha) return false;
    for (const StageObject* ancestor = &graphic.GetObject(); ancestor; ancestor = ancestor->Parent()) {
        auto* group = ancestor->GetComponent<CanvasGroup>();
        if (group && group->Alpha() < LowestAlpha) return false;
    }
    return true;
}

bool IsShown(const Text& text) { return !text.GetText().empty() && IsVisible(text); }

float AreaOf(const Rect& rect) { return rect.size.x * rect.size.y; }

// Returns the first button, or icon of a button, that hides a part of the text, or null. A frame around the whole text doesn't hide it.
const Image* CoverOf(const Text& text, const Rect& lettersArea, const StageObject& root) {
    const Image* cover = nullptr;
    bool isBehind = true;  // until the text is found, because elements are drawn in this order
    root.ForEachInChildren<Graphic>(false, [&](const Graphic& graphic) {
        if (&graphic == &text) isBehind = false;
        auto* image = As<Image>(&graphic);
        if (isBehind || cover || !image || !image->ShownSprite() || !image->GetObject().GetComponentInParent<Selectable>() || !IsVisible(*image))
            return;
        Rect visibleArea = ScreenRect(image->GetRectTransform()).Common(VisibleAreaAt(image->GetObject()));
        float hidden = AreaOf(visibleArea.Common(lettersArea)) / AreaOf(lettersArea);
        if (hidden > 0.03f && hidden < 0.9f) cover = image;
    });
    return cover;
}

float Brightness(Pixel pixel) {
    auto linear = [](float fraction) { return fraction <= 0.04045f ? fraction / 12.92f : std::pow((fraction + 0.055f) / 1.055f, 2.4f); };
    Color color = ToColor(pixel);
    return 0.2126f * linear(color.r) + 0.7152f * linear(color.g) + 0.0722f * linear(color.b);
}

// Takes a picture without drawing the figures in the interface again, which is faster. They look as in the last frame.
Surface QuickPicture() {
    Gpu::Target target;
    target.SetSize(Screen::Width(), Screen::Height());
    DrawScreen(target, ~0u, PictureUse::Backdrop);
    return target.Read();
}

// Measures the contrast of texts by comparing a picture of the screen with one without texts.
class Contrast {
public:
    explicit Contrast(const std::vector<Text*>& texts) : _page(QuickPicture()) {
        std::vector<int> visibleLetters;
        for (Text* text : texts) visibleLetters.push_back(text->MaxVisibleCharacters());
        for (Text* text : texts) text->SetMaxVisibleCharacters(0);
        _blank = QuickPicture();
        for (std::size_t i = 0; i < texts.size(); ++i) texts[i]->SetMaxVisibleCharacters(visibleLetters[i]);
    }

    // Returns the highest contrast in an area, because the edges of letters are soft.
    float In(const Rect& lettersArea) const {
        float highestContrast = 1;
        int left = std::max(0, int(lettersArea.min.x)), right = std::min(_page.Width(), int(lettersArea.Max().x) + 1);
        int top = std::max(0, _page.Height() - int(lettersArea.Max().y) - 1),
            bottom = std::min(_page.Height(), _page.Height() - int(lettersArea.min.y));
        for (int y = top; y < bottom; ++y) {
            for (int x = left; x < right; ++x) {
                Pixel letter = _page.Row(y)[x], background = _blank.Row(y)[x];
                if (letter == background) continue;
                auto [dark, bright] = std::minmax({Brightness(letter), Brightness(background)});
                highestContrast = std::max(highestContrast, (bright + 0.05f) / (dark + 0.05f));
            }
        }
        return highestContrast;
    }

private:
    Surface _page, _blank;
};

// Returns true if a low contrast is allowed: for texts of disabled or finished elements, and for outlined texts.
bool MayBeFaint(const Text& text) {
    const StageObject* takenMark = text.GetObject().Parent() ? text.GetObject().Parent()->FindChild("Taken") : nullptr;  // darkens a reward
    if ((takenMark && takenMark->IsActive()) || CanvasGroup::On(text.GetObject()).alpha < 1) return true;
    auto* selectable = text.GetObject().GetComponentInParent<Selectable>();
    return text.OutlineWidth() > 0 || (selectable && !selectable->IsInteractable());
}

}  // namespace

float SizeOnScreen(const Text& text) {
    auto corners = text.GetRectTransform().WorldCorners();
    return text.ShownSize() * glm::distance(corners[0], corners[3]) / std::max(1.0f, text.GetRectTransform().Size().x) / PixelsPerUnit();
}

std::string MissingSpaceOf(const Text& text) {
    Vector2 available = text.GetRectTransform().Size(), needed = NeededSize(text, available);
    bool isHigh = needed.y > available.y + text.FontSize() * SpareLine, isWide = !text.Wraps() && needed.x > available.x + Tolerance;
    return available.x > 0 && (isHigh || isWide)
               ? fmt::format("needs {:.0f} x {:.0f} and has {:.0f} x {:.0f}", needed.x, needed.y, available.x, available.y)
               : "";
}

std::vector<std::string> FindUnreadableTexts(const StageObject& root) {
    static const std::regex placeholder(R"(\{\w+(:[^}]*)?\})");
    std::vector<std::string> mistakes;
    std::vector<SeenText> seenTexts;
    Rect safeArea = Screen::SafeArea();
    root.ForEachInChildren<Text>(false, [&](const Text& text) {
        if (!IsShown(text)) return;
        Rect lettersArea = OnScreen(text.GetRectTransform(), LettersAreaOf(text)), visible = lettersArea.Common(VisibleAreaAt(text.GetObject()));
        if (visible.IsEmpty()) return;
        auto report = [&](const std::string& problem) { mistakes.push_back(fmt::format("'{}' {}", text.GetText(), problem)); };
        if (std::string missing = MissingSpaceOf(text); !missing.empty()) report(missing);
        if (AreaOf(visible.Common(safeArea)) < AreaOf(visible) * 0.95f) report("lies beyond the edge, or under the notch");
        float space = std::min(visible.min.x - safeArea.min.x, safeArea.Max().x - visible.Max().x) / PixelsPerUnit();
        if (visible == lettersArea && space >= 0 && space < SpaceAtScreenEdge)
            report(fmt::format("is only {:.0f} units from the edge of the screen", space));
        if (std::regex_search(text.GetText(), placeholder)) report("shows a placeholder");
        if (float size = SizeOnScreen(text); size < SmallestLetters) report(fmt::format("is only {:.0f} high", size));
        if (const Image* cover = CoverOf(text, visible, root)) report("is behind " + cover->GetObject().Path());
        if (LeavesBox(text, visible)) report("leaves " + BoxOf(text, visible)->GetObject().Name());
        for (const SeenText& other : seenTexts) {
            float overlap = AreaOf(other.lettersArea.Common(visible));
            if (overlap > 0.15f * std::min(AreaOf(other.lettersArea), AreaOf(visible))) report(fmt::format("lies over '{}'", other.text));
        }
        seenTexts.push_back({text.GetText(), visible});
    });
    root.ForEachInChildren<Graphic>(false, [&](const Graphic& graphic) {
        auto* text = As<Text>(&graphic);
        if (!graphic.IsActiveAndEnabled() || graphic.Alpha() < LowestAlpha || (text && !IsShown(*text))) return;
        Rect area = text ? OnScreen(text->GetRectTransform(), LettersAreaOf(*text)) : ScreenRect(graphic.GetRectTransform());
        if (IsCutOff(graphic.GetObject(), area))
            mistakes.push_back(text ? fmt::format("'{}' is cut off", text->GetText()) : graphic.GetObject().Path() + " is cut off");
    });
    return mistakes;
}

std::vector<std::string> FindFaintTexts(const std::vector<const StageObject*>& roots) {
    std::vector<Text*> texts;
    std::vector<StageObject*> signs;  // of lists that continue; the player can scroll to the texts below them
    for (const StageObject* root : roots) {
        root->ForEachInChildren<Text>(false, [&](Text& text) {
            if (IsShown(text)) texts.push_back(&text);
        });
        root->ForEachInChildren<Orvo::CustomUI::ScrollVisualizationDisplay>(false, [&](const auto& list) {
            if (list.EndScrollIndicator() && list.EndScrollIndicator()->IsActive()) signs.push_back(list.EndScrollIndicator());
        });
    }
    std::vector<std::string> mistakes;
    if (texts.empty()) return mistakes;
    for (StageObject* sign : signs) sign->SetActive(false);
    Contrast contrast(texts);
    for (StageObject* sign : signs) sign->SetActive(true);
    for (const Text* text : texts) {
        Rect lettersArea = OnScreen(text->GetRectTransform(), LettersAreaOf(*text));
        bool isFullyVisible = AreaOf(lettersArea.Common(VisibleAreaAt(text->GetObject()))) > AreaOf(lettersArea) * 0.95f;
        if (!isFullyVisible || MayBeFaint(*text)) continue;
        float faintest = SizeOnScreen(*text) < LargeLetters ? FaintestLetters : FaintestLargeLetters;
        float textContrast = contrast.In(lettersArea);
        bool isScrolledAway = textContrast < 1.1f && text->GetObject().GetComponentInParent<ScrollRect>();
        if (textContrast < faintest && !isScrolledAway) mistakes.push_back(fmt::format("'{}' is faint, {:.1f}:1", text->GetText(), textContrast));
    }
    return mistakes;
}

}  // namespace App
