#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/collections/Params.h"

namespace Orvo::View {

// A result that is defined in content. A window returns it, for example, when the player closes the window with the back key.
class ACustomReturnValue : public Engine::DataSheet {
public:
    virtual Core::Param GetValue() const = 0;
};

template <class T>
class CustomReturnValue : public ACustomReturnValue {
public:
    static void Describe(auto& type) { type.template Field<&CustomReturnValue::_value>(); }
    Core::Param GetValue() const override { return _value; }

private:
    T _value{};
};

class BoolReturnValue : public CustomReturnValue<bool> {};
class IntReturnValue : public CustomReturnValue<int> {};
class StringReturnValue : public CustomReturnValue<std::string> {};

}  // namespace Orvo::View
