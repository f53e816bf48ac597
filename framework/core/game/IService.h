#pragma once

#include <type_traits>

namespace Orvo::Core {

// Base of every interface or class under which a service can be found.
class IService {
public:
    virtual ~IService() = default;
};

template <class T>
concept ServiceKey = std::is_base_of_v<IService, T>;

}  // namespace Orvo::Core
