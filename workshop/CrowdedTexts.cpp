#include "workshop/CrowdedTexts.h"

#include <fmt/format.h>

#include <map>
#include <regex>

#include "engine/objects/Instantiate.h"
#include "engine/ui/Text.h"
#include "framework/ui/widgets/scrolling/ScrollVisualizationDisplay.h"
#include "workshop/Touchables.h"
#include "workshop/UnreadableTexts.h"

namespace App {

using namespace Engine;

namespace {

using Element = DrawnInterface::Element;

constexpr float Opaque = 0.5f;  // the lowest opacity of a background and of something that hides letters; shadows and lights have less
// The necessary space between letters and the edge of their background, or an image on it, in units of the layout.
constexpr int SpaceBeside = 8, SpaceAbove = 2;
// The necessary space between two texts, as a fraction of the size of their letters.
constexpr float SpaceOfWord = 0.15f, SpaceOfLine = 0.04f;
constexpr float LargestHiddenPart = 0.01f;  // the largest part of a text that may be hidden
constexpr float HighestBar = 1.8f;          // the height of a bar with a text, as a multiple of the size of its letters
constexpr float ThinLine = 8;               // in units of the layout
constexpr float SmallestShare = 0.66f;      // of the size that the style of the text defines

struct Line {
    std::vector<Rect> letters;  // in pixels of the screen
    Rect bounds;                // contains all letters
};

struct SeenText {
    std::size_t index;  // of the element
    const Text* text;
    std::vector<Line> lines;
    float size;  // of the letters, in pixels

    Rect Area() const;
};

Rect Joined(const Rect& a, const Rect& b) { return Rect::FromCorners(glm::min(a.min, b.min), glm::max(a.Max(), b.Max())); }
Rect Wider(const Rect& rect, const Vector2& border) { return {rect.min - border, rect.size + border * 2.f}; }
bool Contains(const Rect& outer, const Rect& inner) {
    return glm::all(glm::lessThanEqual(outer.min, inner.min)) && glm::all(glm::greaterThanEqual(outer.Max(), inner.Max()));
}

Rect SeenText::Area() const {
    Rect area = lines.front().bounds;
    for (const Line& line : lines) area = Joined(area, line.bounds);
    return area;
}

// Returns the lines of a text without its invisible letters. A line ends where the next letter is further left.
std::vector<Line> LinesOf(const Element& element, const Text& text) {
    std::vector<Line> lines;
    const auto& quads = element.painting.quads;
    std::size_t first = text.OutlineWidth() > 0 ? quads.size() / 2 : 0;  // the outlines come first
    for (std::size_t i = first; i < quads.size(); ++i) {
        const Quad& quad = quads[i];
        if (!(quad.kind & Quad::Letter) || static_cast<float>(quad.colors[0] >> 24) < LowestAlpha * 255) continue;
        Vector2 halfSize = glm::abs(Vector2(quad.right)) * quad.half.x + glm::abs(Vector2(quad.up)) * quad.half.y - 1.f;  // without the empty rim
        Rect letter{Vector2(quad.center) - halfSize, halfSize * 2.f};
        if (lines.empty() || letter.Center().x < lines.back().letters.back().Center().x) lines.push_back({{}, letter});
        lines.back().letters.push_back(letter);
        lines.back().bounds = Joined(lines.back().bounds, letter);
    }
    return lines;
}

template <class Visit>
void ForEachPoint(const Line& line, Visit visit) {
    for (const Rect& letter : line.letters) {
        for (float x : {0.1f, 0.5f, 0.9f}) {
            for (float y : {0.1f, 0.5f, 0.9f}) visit(letter.At({x, y}));
        }
    }
}

float LargestSize(const Text& text) { return text.MaxFontSize() > 0 ? text.MaxFontSize() : text.FontSize(); }

// Returns true if a word is wider than the text, so that it continues in the next line.
bool BreaksAWord(const Text& text) {
    if (!text.Wraps()) return false;
    std::unique_ptr<StageObject> copy = Copy(text.GetObject());
    Text& word = *copy->GetComponent<Text>();
    float scale = text.ShownSize() / LargestSize(text), availableWidth = text.GetRectTransform().Size().x;
    static const std::regex separators("[ \n-]+|\u00ad");
    const std::string& fullText = text.GetText();
    return std::any_of(std::sregex_token_iterator(fullText.begin(), fullText.end(), separators, -1), {}, [&](const auto& part) {
        word.SetText(part);
        return word.PreferredSize().x * scale > availableWidth + 1;
    });
}

// Returns true for elements that may be behind or above a part of a text: other texts, signs of lists, and thin lines such as those through former
// prices.
bool IsIgnored(const Element& element) {
    return Is<Text>(element.graphic) || IsSignOfList(element.graphic->GetObject()) ||
           std::min(element.area.size.x, element.area.size.y) < ThinLine * PixelsPerUnit();
}
// Returns true for the moving part of a bar, which may be behind a part of a number.
bool IsFilling(const Element& element) { return element.graphic->GetObject().Name() == "Fill"; }
// Returns true for texts such as the prizes of a wheel.
bool IsTurned(const Element& element) {
    return std::ranges::any_of(element.painting.quads, [](const Quad& quad) { return std::abs(quad.right.y) > 0.01f; });
}
// Returns true for the second part of a number such as "5/10", or the sign before it.
bool IsSign(const Text& text) { return text.GetText().starts_with("/") || text.GetText() == "×"; }

class Search {
public:
    Search(const StageObject& root, const DrawnInterface& drawn) : _root(root), _elements(drawn.Elements()) {
        for (const Element& element : _elements) _isIgnored.push_back(IsIgnored(element));
        for (std::size_t i = 0; i < _elements.size(); ++i) {
            auto* text = As<Text>(_elements[i].graphic);
            if (!text || !text->GetObject().IsUnder(root) || IsTurned(_elements[i])) continue;
            SeenText seenText{i, text, LinesOf(_elements[i], *text), SizeOnScreen(*text) * PixelsPerUnit()};
            // The player can scroll to lines that are cut off. FindUnreadableTexts reports the others.
            std::erase_if(seenText.lines, [&](const Line& line) { return !Contains(_elements[i].window, line.bounds); });
            if (!seenText.lines.empty() && HiddenPartOf(seenText) < 0.95f) _texts.push_back(std::move(seenText));
        }
    }

    std::vector<CrowdedText> Run() {
        std::vector<CrowdedText> crowdedTexts;
        for (const SeenText& text : _texts) {
            std::string problem = FindCover(text);
            if (problem.empty()) problem = FindEdge(text);
            if (problem.empty()) problem = FindNeighbour(text);
            if (problem.empty()) problem = FindShrinking(text);
            if (!problem.empty()) crowdedTexts.push_back({text.text, text.Area(), std::move(problem)});
        }
        return crowdedTexts;
    }

private:
    using Index = std::optional<std::size_t>;  // of an element; nullopt if there is none

    std::string NameOf(std::size_t element) const {
        const StageObject& object = _elements[element].graphic->GetObject();
        return object.IsUnder(_root) ? PathIn(_root, object) : object.Path();
    }

    Index ImageAt(const Vector2& point, std::size_t from, std::size_t to, bool skipsFillings) const {
        for (std::size_t i = to; i-- > from;) {
            bool isSkipped = _isIgnored[i] || (skipsFillings && IsFilling(_elements[i]));
            if (!isSkipped && _elements[i].OpacityAt(point) >= Opaque) return i;
        }
        return std::nullopt;
    }
    Index BackgroundAt(const Vector2& point, const SeenText& text) const { return ImageAt(point, 0, text.index, true); }

    // Returns the part of the letters that images hide. Adds the number of hidden points to the images in covers.
    float HiddenPartOf(const SeenText& text, std::map<std::size_t, int>* covers = nullptr) const {
        int total = 0, hidden = 0;
        for (const Line& line : text.lines) {
            ForEachPoint(line, [&](const Vector2& point) {
                ++total;
                Index cover = ImageAt(point, text.index + 1, _elements.size(), false);
                if (!cover) return;
                ++hidden;
                if (covers) ++(*covers)[*cover];
            });
        }
        return static_cast<float>(hidden) / static_cast<float>(total);
    }

    // Each of these functions returns a problem, or an empty string.
    std::string FindCover(const SeenText& text) const {
        std::map<std::size_t, int> covers;
        if (HiddenPartOf(text, &covers) < LargestHiddenPart) return "";
        auto largestCover = std::ranges::max_element(covers, {}, [](const auto& cover) { return cover.second; });
        return "lies under " + NameOf(largestCover->first);
    }

    // Finds letters on another background than most letters of their line, and backgrounds that end near a line.
    std::string FindEdge(const SeenText& text) const {
        for (const Line& line : text.lines) {
            std::map<Index, int> backgrounds;
            ForEachPoint(line, [&](const Vector2& point) { ++backgrounds[BackgroundAt(point, text)]; });
            Index background = std::ranges::max_element(backgrounds, {}, [](const auto& each) { return each.second; })->first;
            // Outlined letters may hang over the edge of an icon, but not over that of a bar.
            bool isInBar = background && _elements[*background].bounds.size.y < text.size * HighestBar;
            if (text.text->OutlineWidth() > 0 && !isInBar) continue;
            for (const auto& [other, count] : backgrounds) {
                if (other != background) return "lies over " + NameOfEdge(background, other);
            }
            for (float side : {0.f, 1.f}) {
                std::string edge;
                for (float part : {0.1f, 0.3f, 0.5f, 0.7f, 0.9f}) {
                    bool isNearCorner = part < 0.2f || part > 0.8f;  // there, a rounded background may end closer to the text
                    if (edge.empty() && !isNearCorner)
                        edge = EdgeBeside(text, background, line.bounds.At({side, part}), {side * 2 - 1, 0}, SpaceBeside);
                    if (edge.empty()) edge = EdgeBeside(text, background, line.bounds.At({part, side}), {0, side * 2 - 1}, SpaceAbove);
                }
                if (!edge.empty()) return edge;
            }
        }
        return "";
    }
    std::string EdgeBeside(const SeenText& text, Index background, const Vector2& start, const Vector2& direction, int space) const {
        for (int distance = 1; distance <= space; ++distance) {
            Vector2 point = start + direction * static_cast<float>(distance) * PixelsPerUnit();
            Index image = ImageAt(point, 0, _elements.size(), true);
            if (image != background && _elements[text.index].window.Contains(point))
                return fmt::format("is only {} units from {}", distance, NameOfEdge(background, image));
        }
        return "";
    }
    // Returns the name of the image beside the text, or that of its background if this ends there.
    std::string NameOfEdge(Index background, Index other) const {
        if (other && (!background || *other > *background)) return NameOf(*other);
        return "the edge of " + NameOf(*background);
    }

    std::string FindNeighbour(const SeenText& text) const {
        for (const SeenText& other : _texts) {
            if (&other == &text) break;
            if (IsSign(*text.text) || IsSign(*other.text)) continue;
            Vector2 space = std::min(text.size, other.size) * Vector2(SpaceOfWord, SpaceOfLine);
            for (const Line& line : text.lines) {
                auto touches = [&](const Line& beside) { return !Wider(line.bounds, space).Common(beside.bounds).IsEmpty(); };
                if (std::ranges::any_of(other.lines, touches)) return fmt::format("touches '{}'", other.text->GetText());
            }
        }
        return "";
    }

    static std::string FindShrinking(const SeenText& text) {
        float sizeShare = text.text->IsAutoSize() ? text.text->ShownSize() / LargestSize(*text.text) : 1;
        if (sizeShare < SmallestShare) return fmt::format("has only {:.0f}% of its size", sizeShare * 100);
        return text.lines.size() > 1 && BreaksAWord(*text.text) ? "breaks a word without a hyphen" : "";
    }

    const StageObject& _root;
    const std::vector<Element>& _elements;
    std::vector<bool> _isIgnored;  // for each element
    std::vector<SeenText> _texts;
};

}  // namespace

bool IsSignOfList(const StageObject& object) {
    auto* list = object.GetComponentInParent<Orvo::CustomUI::ScrollVisualizationDisplay>();
    return list && list->EndScrollIndicator() && object.IsUnder(*list->EndScrollIndicator());
}

std::vector<CrowdedText> FindCrowdedTexts(const StageObject& root, const DrawnInterface& drawn) { return Search(root, drawn).Run(); }

}  // namespace App
