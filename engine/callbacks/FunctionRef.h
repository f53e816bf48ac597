#pragma once

#include <memory>
#include <type_traits>
#include <utility>

namespace Engine {

template <class Signature>
class FunctionRef;

// A type for parameters: refers to a function that is only called until the callee returns, so that nothing is copied or allocated.
template <class Result, class... Args>
class FunctionRef<Result(Args...)> {
public:
    template <class F>
        requires(!std::is_same_v<std::remove_cvref_t<F>, FunctionRef>)
    FunctionRef(F&& function)
        : _function(const_cast<void*>(static_cast<const void*>(std::addressof(function)))), _call([](void* target, Args... args) -> Result {
              return (*static_cast<std::remove_reference_t<F>*>(target))(std::forward<Args>(args)...);
          }) {}

    Result operator()(Args... args) const { return _call(_function, std::forward<Args>(args)...); }

private:
    void* _function;
    Result (*_call)(void*, Args...);
};

}  // namespace Engine
