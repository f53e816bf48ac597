#pragma once

namespace Orvo::Core {

// Base of every interface or class under which a service can be found.
class IService {
public:
    virtual ~IService() = default;
};

}  // namespace Orvo::Core
