/*
 * Declares data sheets that hold one value each. The variable classes add nothing to
 * ASimpleVariable but the type of their value. AConstant derives directly from DataSheet instead
 * of AVariable, so it has neither listeners nor a setter, and the clearing of variables on a
 * reboot skips it.
 */
#pragma once

#include "framework/saving/variables/ASimpleVariable.h"
#include "framework/saving/variables/FloatRange.h"

// Common variables and constants. Their values aren't saved. For saved ones see framework/saving/containers/ and DevicePrefsVariables.h.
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

// A constant that several features share.
template <class T>
class AConstant : public Engine::DataSheet {
public:
    static void Describe(auto& type) { type.template Field<&AConstant::_value>(); }

    const T& Value() const { return _value; }
    // Lets a constant be passed directly where a const T& is expected, without calling Value.
    operator const T&() const { return _value; }

private:
    // Value-initialized, so a numeric constant that nobody configured is 0.
    T _value{};
};

class TemplateObjectReference : public AConstant<Engine::Ref<Engine::StageObject>> {};

}  // namespace Orvo::DataStructures
