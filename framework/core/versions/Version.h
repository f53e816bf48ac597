#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/Fwd.h"

namespace Orvo::Core {

// Defines how a version is written. depth is the number of parts. leadingZeros has one digit for each part, its minimum width: with "003", version
// 1.2.3 is written as 1.2.003.
struct VersionFormat {
    static void Describe(Engine::TypeBuilder<VersionFormat>& type);
    int depth = 3;
    std::string prefix;
    std::string leadingZeros = "003";
};

// Defines how many digits of a store's build code belong to each part.
struct BundleCodeFormat {
    static void Describe(Engine::TypeBuilder<BundleCodeFormat>& type);
    int patchDigits = 3;
    int minorDigits = 3;
};

// A version with four parts, compared in this order.
struct Version {
    enum class Category { Major = 0, Minor = 1, Patch = 2, Build = 3 };
    static void Describe(Engine::TypeBuilder<Version>& type);

    std::int32_t major = 0;
    std::int32_t minor = 0;
    std::int32_t patch = 0;
    std::int32_t build = 0;

    auto operator<=>(const Version&) const = default;
    // Returns -1 if this version is lower than other, 0 if they are equal, and 1 if it is higher. Ignores all parts after mostSpecific.
    int CompareTo(const Version& other, Category mostSpecific = Category::Build) const;

    std::string GetString(int depth, std::string_view prefix, std::string_view zeros) const;
    std::string GetString(const VersionFormat& format) const { return GetString(format.depth, format.prefix, format.leadingZeros); }
    std::string ToBaseString() const;  // returns all four parts, such as "1.2.3.4"
    static Version FromBaseString(std::string_view text);

    // Returns the number that identifies the version in stores. Doesn't contain the build number.
    std::int32_t GetCode(int patchDigits, int minorDigits) const;
    std::int32_t GetCode(const BundleCodeFormat& format) const { return GetCode(format.patchDigits, format.minorDigits); }
    // Converts a number to a version. The last four digits are the build, the three digits before them the patch, the next three the minor version,
    // and the rest the major version. Can't read the result of GetCode, which has another format.
    static Version FromCode(std::int64_t code);

    std::int32_t GetHashCode() const;
};

}  // namespace Orvo::Core
