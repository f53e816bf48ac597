/*
 * Turns a byte count into a short text by scaling it in steps of 1024 and formatting the number
 * with ICU.
 */
#include "framework/core/files/FileUtils.h"

#include <fmt/format.h>
#include <unicode/numberformatter.h>

#include <array>

#include "framework/core/localization/Locale.h"

namespace Orvo::Core {

namespace {

std::string ForThePlayer(double value) {
    UErrorCode status = U_ZERO_ERROR;
    std::string text;
    icu::number::NumberFormatter::withLocale(icu::Locale(Localization::Locale::Selected().c_str()))
        .precision(icu::number::Precision::maxFraction(3))
        .roundingMode(UNUM_ROUND_HALFUP)
        .grouping(UNUM_GROUPING_OFF)
        .formatDouble(value, status)
        .toString(status)
        .toUTF8String(text);
    return text;
}

}  // namespace

std::string FileUtils::GetReadableBytesSize(std::int64_t bytes) {
    constexpr std::array Units{"KB", "MB", "GB", "TB", "PB", "EB"};
    std::string_view sign = bytes < 0 ? "-" : "";
    // Negating as unsigned also works for the smallest int64, whose magnitude doesn't fit into an
    // int64.
    std::uint64_t size = bytes < 0 ? 0 - static_cast<std::uint64_t>(bytes) : static_cast<std::uint64_t>(bytes);
    if (size < 1024) return fmt::format("{}{} B", sign, size);

    std::size_t unit = 0;
    // Stops below 2^20 and leaves the last division to the double, which keeps the fraction:
    // 1572864 becomes 1536 with unit 1, so 1.5 MB.
    for (; size >> 20; size >>= 10) ++unit;
    return fmt::format("{}{} {}", sign, ForThePlayer(static_cast<double>(size) / 1024), Units[unit]);
}

}  // namespace Orvo::Core
