#pragma once

#include <string>

#include "engine/Fwd.h"

namespace Orvo::DataStructures {

// A reference to a class that has a Describe function. Data contains the name of the class: "Orvo.Shop.ShopSettings, Orvo".
class UType {
public:
    static void Describe(Engine::TypeBuilder<UType>& type);

    UType() = default;
    UType(const Engine::Type* type) { SetType(type); }

    // Returns the class, or null if it doesn't exist. In this case, a warning was logged when the name was read.
    const Engine::Type* Type() const { return _type; }
    void SetType(const Engine::Type* type);
    const std::string& ClassRef() const { return _classRef; }
    static std::string GetClassRef(const Engine::Type* type);

    std::string ToString() const;
    bool operator==(const UType& other) const { return _type == other._type; }

private:
    void Resolve();

    std::string _classRef;
    const Engine::Type* _type = nullptr;
};

}  // namespace Orvo::DataStructures
