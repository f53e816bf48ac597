#pragma once

#include <string>

#include "engine/Fwd.h"

namespace Orvo::Purchasing {

// The ID of a product that is sold for real money. Designers write it as a string, or as {"ID": "gems"}. Surrounding spaces are ignored.
class ProductID {
public:
    static const ProductID UNDEFINED;  // for offers that no store sells

    static void Describe(Engine::TypeBuilder<ProductID>& type);
    ProductID() = default;
    ProductID(std::string id) : _id(std::move(id)) {}
    ProductID(const char* id) : _id(id) {}

    std::string ID() const;
    operator std::string() const { return ID(); }
    bool operator==(const ProductID& other) const { return ID() == other.ID(); }

private:
    std::string _id;
};

}  // namespace Orvo::Purchasing
