#pragma once

#include "framework/saving/variables/ASimpleVariable.h"
#include "framework/saving/variables/FloatRange.h"

namespace Engine {
class StageObject;
}

// The usual kinds of variables and constants. They last for one run of the game; those that are saved stand in
// framework/saving/containers/ and in DevicePrefsVariables.h.
namespace Orvo::DataStructures {

class BoolVariable : public ASimpleVariable<bool> {};
class IntVariable : public ASimpleVariable<int> {};
class FloatVariable : public ASimpleVariable<float> {};
class DoubleVariable : public ASimpleVariable<double> {};
class StringVariable : public ASimpleVariable<std::string> {};
class ListOfStringsVariable : public ASimpleVariable<std::vector<std::string>> {};
class Vector2Variable : public ASimpleVariable<Engine::Vector2> {};
class Vector3Variable : public ASimpleVariable<Engine::Vector3> {};
class FloatRangeVariable : public ASimpleVariable<FloatRange> {};

// A value that several features share and none may change.
template <class T>
class AConstant : public Engine::DataSheet {
public:
    static void Describe(auto& type) { type.template Field<&AConstant::_value>(); }

    const T& Value() const { return _value; }
    operator const T&() const { return _value; }

private:
    T _value{};
};

class TemplateObjectReference : public AConstant<Engine::Ref<Engine::StageObject>> {};

}  // namespace Orvo::DataStructures
