#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// Returns a hint such as " Did you mean 'towerDefinition'?", or an empty string if no known name is similar to the written one.
std::string DidYouMean(std::string_view written, const std::vector<std::string>& validNames);
// The same, but if there are only a few names and none is similar, returns all of them after the given words, such as " There are Easy, Hard."
std::string DidYouMean(std::string_view written, const std::vector<std::string>& validNames, std::string_view beforeList);
// Returns a hint with the name of a similar class, or an empty string if no class that data can name is similar to the written one.
std::string DidYouMeanType(std::string_view written);

}  // namespace Engine
