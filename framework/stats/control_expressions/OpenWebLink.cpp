/*
 * Opens a link in the browser if the argument of an expression passes every check here. LinkIn is
 * the gate: it takes the argument, splits it at the first colon, rejects badly formed text and
 * then lets IsAllowed judge the scheme and the rest. CanHandleExpressions and GetAction both go
 * through it, so they agree on what is accepted. The action that results keeps the accepted link
 * until it is invoked.
 */
#include <algorithm>

#include "engine/types/Type.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/text/StringExtensions.h"
#include "framework/stats/control_expressions/AControlExpressionsHandler.h"

namespace Orvo::ControlExpressions {

namespace {

// Returns whether a URL may contain the character only if it is escaped.
bool IsForbidden(unsigned char character) {
    // The parameter is unsigned so that bytes from 0x80 up, as in UTF-8 text, aren't taken for
    // negative numbers and rejected together with spaces and control characters.
    return character <= ' ' || character == 0x7F || std::string_view(R"("<>\^`{|})").find(character) != std::string_view::npos;
}

// An escape needs two hexadecimal digits after the percent sign. "%4" at the end of a link is
// broken, because the second position lies past the end.
bool IsEscapeBroken(std::string_view link, std::size_t percent) {
    auto isDigit = [&](std::size_t at) { return at < link.size() && std::isxdigit(static_cast<unsigned char>(link[at])); };
    return !isDigit(percent + 1) || !isDigit(percent + 2);
}

bool IsWellFormed(std::string_view link) {
    if (std::ranges::any_of(link, IsForbidden)) return false;
    // The search goes on directly behind each percent sign, so in "%%41" the first one is checked
    // by itself and fails.
    for (std::size_t at = link.find('%'); at != link.npos; at = link.find('%', at + 1)) {
        if (IsEscapeBroken(link, at)) return false;
    }
    return true;
}

}  // namespace

// Checks nothing itself, so it should be given only links that LinkIn has accepted.
class OpenWebLinkControlExpressionAction : public AControlExpressionAction {
public:
    explicit OpenWebLinkControlExpressionAction(std::string_view webLink) : _webLink(webLink) {}
    bool InvokeAction() override {
        Utils::IPlatform::Current().OpenUrl(_webLink);
        return true;
    }
    bool ShouldCloseWindowOnInvoke() const override { return false; }

private:
    // An owned copy, because the view given to the constructor points into the expression, which
    // may be gone when the action is invoked.
    std::string _webLink;
};

// Handles "OpenWebLink*https://example.com/news", which opens a page in the browser. Because expressions can come from outside the game, only web
// pages are allowed, and schemes that designers add, such as that of a store.
class OpenWebLinkControlExpressionsHandler : public AControlExpressionsHandler {
public:
    static void Describe(Engine::TypeBuilder<OpenWebLinkControlExpressionsHandler>& type) {
        type.Field<&OpenWebLinkControlExpressionsHandler::_furtherSchemes>();
    }

    std::string_view ExpressionPrefix() const override { return "OpenWebLink"; }
    bool CanHandleExpressions(std::string_view expression) const override { return LinkIn(expression).has_value(); }
    std::unique_ptr<AControlExpressionAction> GetAction(std::string_view expression) const override {
        // Checks again instead of relying on an earlier call of CanHandleExpressions. A refused
        // link gives null.
        std::optional<std::string_view> link = LinkIn(expression);
        return link ? std::make_unique<OpenWebLinkControlExpressionAction>(*link) : nullptr;
    }

private:
    std::optional<std::string_view> LinkIn(std::string_view expression) const {
        std::optional<std::string_view> link = ArgumentOf(expression);
        std::size_t colon = link ? link->find(':') : std::string_view::npos;
        if (colon == std::string_view::npos || !IsWellFormed(*link)) return std::nullopt;
        return IsAllowed(link->substr(0, colon), link->substr(colon + 1)) ? link : std::nullopt;
    }
    bool IsAllowed(std::string_view scheme, std::string_view location) const {
        auto isScheme = [&](std::string_view allowed) { return Core::StringExtensions::EqualsIgnoreCase(scheme, allowed); };
        // The first character that isn't a slash, question mark or hash must come right after the
        // two slashes. "//example.com" gives 2 and passes, "///news" gives 3 and fails, and "//"
        // alone finds nothing and fails.
        bool hasHost = location.starts_with("//") && location.find_first_not_of("/?#") == 2;
        // Returns before the further schemes are looked at, so listing "https" there can't lift
        // the need for a host.
        if (isScheme("https") || isScheme("http")) return hasHost;
        // Other links needn't have a host, such as "mailto:help@example.com".
        bool namesPlace = hasHost || (!location.empty() && !location.starts_with("//"));
        // A location that is empty, or that starts with two slashes but has no host, is refused
        // even if its scheme is listed.
        return namesPlace && std::ranges::any_of(_furtherSchemes, isScheme);
    }

    // Schemes without the colon, such as "mailto", in upper or lower case. If the list is empty,
    // only http and https links are accepted.
    std::vector<std::string> _furtherSchemes;
};

}  // namespace Orvo::ControlExpressions
