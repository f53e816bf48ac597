/*
 * Compares, writes, parses and encodes versions of four parts. PartsOf fixes their order from
 * major to build, on which CompareTo and GetString rely. ToBaseString writes the plain form that
 * FromBaseString reads, while GetString is for display. GetCode and FromCode use different
 * layouts, so one doesn't reverse the other. The Describe functions register the fields, their
 * limits and their saved names.
 */
#include "framework/core/versions/Version.h"

#include "engine/types/Type.h"
#include <charconv>

namespace Orvo::Core {

using Parts = std::array<std::int32_t, 4>;

static Parts PartsOf(const Version& version) { return {version.major, version.minor, version.patch, version.build}; }

// The first different part decides, so 1.10 comes after 1.9. mostSpecific is the index of the last
// part compared: a value of 1 compares major and minor only.
int Version::CompareTo(const Version& other, Category mostSpecific) const {
    Parts parts = PartsOf(*this), otherParts = PartsOf(other);
    auto count = std::min<std::size_t>(static_cast<std::size_t>(mostSpecific) + 1, parts.size());
    auto order = std::lexicographical_compare_three_way(parts.begin(), parts.begin() + count, otherParts.begin(), otherParts.begin() + count);
    return order < 0 ? -1 : order > 0;
}

std::string Version::GetString(int depth, std::string_view prefix, std::string_view zeros) const {
    std::string text(prefix);
    Parts parts = PartsOf(*this);
    for (std::size_t i = 0; i < parts.size() && static_cast<int>(i) < depth; ++i) {
        // Parts without a digit in zeros aren't padded. The clamp keeps the width valid for fmt
        // whatever the character is; a letter gives 4.
        int width = i < zeros.size() ? std::clamp(zeros[i] - '0', 0, 4) : 0;
        text += fmt::format("{}{:0{}}", i > 0 ? "." : "", parts[i], width);
    }
    return text;
}

std::string Version::ToBaseString() const { return fmt::format("{}.{}.{}.{}", major, minor, patch, build); }

static std::int32_t ParsePart(std::string_view text) {
    // std::from_chars accepts neither leading white space nor a plus sign, so both are removed
    // first.
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    text = text.substr(0, text.find_last_not_of(" \t") + 1);
    if (text.starts_with('+')) text.remove_prefix(1);
    std::int32_t part = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), part);
    if (error == std::errc::result_out_of_range) throw std::out_of_range(fmt::format("A part of a version is too large: {}", text));
    // The check of end rejects text such as "3a", from which from_chars reads the 3 without an
    // error.
    if (error != std::errc() || end != text.data() + text.size())
        throw std::invalid_argument(fmt::format("A part of a version isn't a number: '{}'", text));
    return part;
}

// Missing parts keep their default values, so "1.2" is enough, but an empty part as in "1..2"
// throws. Reading stops after the fourth part, and any text behind its dot is ignored.
Version Version::FromBaseString(std::string_view text) {
    Version version;
    std::int32_t* parts[] = {&version.major, &version.minor, &version.patch, &version.build};
    for (std::int32_t* part : parts) {
        std::size_t dot = text.find('.');
        *part = ParsePart(text.substr(0, dot));
        if (dot == std::string_view::npos) break;
        text.remove_prefix(dot + 1);
    }
    return version;
}

std::int32_t Version::GetCode(int patchDigits, int minorDigits) const {
    static constexpr std::int32_t powers[] = {1, 10, 100, 1000, 10000, 100000, 1000000};
    patchDigits = std::clamp(patchDigits, 0, 3);
    minorDigits = std::clamp(minorDigits, 0, 3);
    return patch + minor * powers[patchDigits] + major * powers[patchDigits + minorDigits];
}

// The code has four digits for build, three each for patch and minor, and the rest for major:
// 10020030004 is 1.2.3.4.
Version Version::FromCode(std::int64_t code) {
    constexpr std::int64_t majorMultiple = 10'000'000'000, minorMultiple = 10'000'000, patchMultiple = 10'000;
    auto part = [](std::int64_t value) { return static_cast<std::int32_t>(value); };
    return {part(code / majorMultiple), part(code % majorMultiple / minorMultiple), part(code % minorMultiple / patchMultiple),
            part(code % patchMultiple)};
}

std::int32_t Version::GetHashCode() const {
    std::int32_t hash = major;
    for (std::int32_t part : {minor, patch, build}) hash = hash * 397 ^ part;
    return hash;
}

void VersionFormat::Describe(Engine::TypeBuilder<VersionFormat>& type) {
    // The limits match the four parts that GetString can write.
    type.Field<&VersionFormat::depth>().Between(1, 4);
    type.Fields<&VersionFormat::prefix, &VersionFormat::leadingZeros>();
    // GetString would accept a wrong character and clamp it, so the mistake is reported here.
    type.Check([](const VersionFormat& format) {
        bool isWrong = format.leadingZeros.find_first_not_of("01234") != std::string::npos;
        return isWrong ? "Write the width of each part in leadingZeros as a digit from 0 to 4, such as 003." : "";
    });
}

void BundleCodeFormat::Describe(Engine::TypeBuilder<BundleCodeFormat>& type) {
    for (auto [name, digits] : {std::pair{"PatchDigits", &BundleCodeFormat::patchDigits}, {"MinorDigits", &BundleCodeFormat::minorDigits}}) {
        type.Field(name, digits);
        type.Saved(name, digits);
    }
}

void Version::Describe(Engine::TypeBuilder<Version>& type) {
    type.Fields<&Version::major, &Version::minor, &Version::patch, &Version::build>();
    // Stored versions use these short names, so they must stay the same even if the fields are
    // renamed.
    type.Saved("Maj", &Version::major);
    type.Saved("Min", &Version::minor);
    type.Saved("P", &Version::patch);
    type.Saved("B", &Version::build);
}

}  // namespace Orvo::Core
