#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// " Did you mean 'towerDefinition'?" where one of those that there are comes near to what somebody wrote; otherwise nothing.
std::string DidYouMean(std::string_view written, const std::vector<std::string>& known);
// The same for the name of a class that data can name.
std::string DidYouMeanType(std::string_view written);

}  // namespace Engine
