#pragma once

#include <stdexcept>

namespace Orvo::View {

// What goes wrong with views, screens and windows.
class ViewSystemException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

}  // namespace Orvo::View
