#pragma once

#include <tsl/ordered_map.h>

#include <string>
#include <string_view>

namespace Orvo::Core {

// Reads and writes URL parameters: "page?act=shop&id=7". Names and values may contain any characters.
namespace UriUtils {

using Parameters = tsl::ordered_map<std::string, std::string>;

// If a name occurs several times, later ones get a number: "a=1&a=2" returns a and a2.
Parameters DecodeParameters(std::string_view query);
std::string Encode(const Parameters& parameters, std::string_view url = "");

std::string Escape(std::string_view text);
std::string Unescape(std::string_view text);

}  // namespace UriUtils

}  // namespace Orvo::Core
