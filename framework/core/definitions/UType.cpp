/*
 * Keeps a class pointer and its stored name in step: SetType derives the name from the pointer,
 * and Resolve derives the pointer from the name after loading or reading.
 */
#include "framework/core/definitions/UType.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::DataStructures {

void UType::SetType(const Engine::Type* type) {
    _type = type;
    _classRef = GetClassRef(type);
}

std::string UType::GetClassRef(const Engine::Type* type) { return type ? fmt::format("{}, {}", type->FullName(), type->Module()) : ""; }

std::string UType::ToString() const { return _type ? _type->FullName() : "(None)"; }

void UType::Resolve() {
    _type = _classRef.empty() ? nullptr : Engine::Type::Find(_classRef);
    // An unknown name stays in _classRef, so the reference isn't lost when the data is written
    // again.
    if (_type || _classRef.empty()) return;
    Debug::LogWarning(fmt::format("'{}' was referenced but class type was not found.", Core::StringExtensions::Nicify(_classRef)));
}

void UType::Describe(Engine::TypeBuilder<UType>& type) {
    type.OnlyField(&UType::_classRef);
    type.Saved("_ClassRef", &UType::_classRef);
    type.AfterLoad(&UType::Resolve).AfterRead(&UType::Resolve);
}

}  // namespace Orvo::DataStructures
