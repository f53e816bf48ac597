#pragma once

#include <tsl/ordered_map.h>

#include <string>
#include <string_view>

namespace Orvo::Core {

// The parameters of a link: "page?act=shop&id=7". What one writes the other reads back, whatever names and values hold.
class UriUtils {
public:
    using Parameters = tsl::ordered_map<std::string, std::string>;

    // A name that comes again gets the next free number after it: "a=1&a=2" gives a and a2.
    static Parameters DecodeParameters(std::string_view query);
    static std::string Encode(const Parameters& parameters, std::string_view url = "");

    static std::string Escape(std::string_view text);
    static std::string Unescape(std::string_view text);
};

}  // namespace Orvo::Core
