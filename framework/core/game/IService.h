#pragma once

#include <type_traits>

namespace Orvo::Core {

// Base of all interfaces and classes that services are registered as.
class IService {
public:
    virtual ~IService() = default;
};

template <class T>
concept ServiceKey = std::is_base_of_v<IService, T>;

}  // namespace Orvo::Core
