/*
 * Converts between a URL query and an ordered map of parameters. DecodeParameters splits the query
 * first and unescapes the pieces afterwards, and Encode escapes each name and value before it
 * joins them. This order lets names and values contain '&' and '='.
 */
#include "framework/core/text/UriUtils.h"

#include <fmt/format.h>

#include <charconv>
#include <unordered_map>

namespace Orvo::Core {

// Escape keeps these characters and writes every other byte as '%' and two digits, so a space
// becomes "%20".
static constexpr std::string_view Unreserved = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_.~";

UriUtils::Parameters UriUtils::DecodeParameters(std::string_view query) {
    Parameters parameters;
    std::unordered_map<std::string, int> numbers;  // the last number that was added to each name
    // Without a '?', the whole text is taken as the query.
    if (std::size_t mark = query.find('?'); mark != query.npos) query.remove_prefix(mark + 1);
    while (!query.empty()) {
        std::string_view piece = query.substr(0, query.find('&'));
        // The last piece has no '&' after it, so the minimum keeps the step within the text.
        query.remove_prefix(std::min(query.size(), piece.size() + 1));
        std::size_t equals = piece.find('=');
        // Skips pieces without a name or '=', but "a=" is kept with an empty value.
        if (equals == piece.npos || equals == 0) continue;
        // The number rises until the name is free: if a and a2 exist, the next a becomes a3.
        std::string name = Unescape(piece.substr(0, equals)), free = name;
        while (parameters.contains(free)) free = fmt::format("{}{}", name, ++numbers.try_emplace(name, 1).first->second);
        parameters.emplace(std::move(free), Unescape(piece.substr(equals + 1)));
    }
    return parameters;
}

std::string UriUtils::Encode(const Parameters& parameters, std::string_view url) {
    std::string text(url);
    // Added even if there are no parameters.
    if (!url.empty()) text += '?';
    for (bool first = true; const auto& [name, value] : parameters) {
        text += fmt::format("{}{}={}", std::exchange(first, false) ? "" : "&", Escape(name), Escape(value));
    }
    return text;
}

std::string UriUtils::Escape(std::string_view text) {
    std::string escaped;
    // Works on bytes, so "é" becomes "%C3%A9".
    for (char character : text) {
        if (Unreserved.find(character) != Unreserved.npos) escaped += character;
        else escaped += fmt::format("%{:02X}", static_cast<unsigned char>(character));
    }
    return escaped;
}

std::string UriUtils::Unescape(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        unsigned char code;
        const char* digits = text.data() + i + 1;
        // Both digits must exist and be hexadecimal. Otherwise the '%' is kept as text, as in
        // "100%" or "%4G". A '+' isn't turned into a space.
        if (text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2) {
            plain += static_cast<char>(code);
            i += 2;
        } else {
            plain += text[i];
        }
    }
    return plain;
}

}  // namespace Orvo::Core
