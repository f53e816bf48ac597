/*
 * Builds tag texts and renders a RichText tree, in which a parent writes the prefixes of its
 * direct items and an item writes only its own body.
 */
#include "framework/core/text/RichText.h"

#include <cmath>

namespace Orvo::Core {

RichText TextTag::operator()(RichText text) const { return std::move(text) + RichText(*this); }

HtmlColor::HtmlColor(const glm::vec4& color) : text("#") {
    // Each channel is clamped and rounded, so 0.5 gives 127.5, then 128, which is written as "80".
    for (int i = 0; i < 4; ++i) text += fmt::format("{:02X}", std::lround(std::fmin(std::fmax(color[i], 0.0f), 1.0f) * 255));
}

RichText RichText::Color(const HtmlColor& color) { return {fmt::format("<color={}>", color.text), "</color>"}; }

RichText RichText::Size(std::string_view size) { return {fmt::format("<size={}>", size), "</size>"}; }

RichText RichText::GlyphtextSprite(std::string_view spriteName, const HtmlColor& color) {
    return fmt::format("<sprite name=\"{}\" color={}>", spriteName, color.text);
}

RichText& RichText::Add(RichText item) {
    // A plain text sits in _suffix, which is written last, so it must become the first item.
    // Otherwise "b" added to "a" would return "ba".
    bool isPlainText = _prefix.empty() && _items.empty() && !_suffix.empty();
    if (isPlainText) _items.emplace_back(std::exchange(_suffix, ""));
    _items.push_back(std::move(item));
    return *this;
}

RichText operator+(RichText first, RichText second) {
    // A new parent keeps the second text outside a tag that the first was created with.
    RichText combined;
    combined.Add(std::move(first)).Add(std::move(second));
    return combined;
}

std::string RichText::ToString() const {
    std::string text = _prefix;
    WriteBody(text);
    return text;
}

void RichText::WriteBody(std::string& text) const {
    // Later tags open first because their suffixes close last.
    for (auto item = _items.rbegin(); item != _items.rend(); ++item) text += item->_prefix;
    for (const RichText& item : _items) item.WriteBody(text);
    text += _suffix;
}

}  // namespace Orvo::Core
