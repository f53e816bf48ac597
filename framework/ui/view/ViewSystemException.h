#pragma once

#include <stdexcept>

namespace Orvo::View {

// Thrown for errors of views, screens and windows.
class ViewSystemException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

}  // namespace Orvo::View
