#pragma once

#include <string>

#include "engine/types/TypeFwd.h"

namespace Orvo::Purchasing {

// The name of a product that is sold for real money. Designers write it as a text; spaces around it don't count.
class ProductID {
public:
    static const ProductID UNDEFINED;  // of an offer that no store sells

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
