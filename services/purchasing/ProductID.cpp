/*
 * Trims product IDs when they are read: the stored string keeps its spaces, so code that compares
 * IDs has to go through ID().
 */
#include "services/purchasing/ProductID.h"

#include "engine/types/Type.h"

namespace Orvo::Purchasing {

const ProductID ProductID::UNDEFINED("Undefined");

std::string ProductID::ID() const {
    static constexpr const char* Spaces = " \t\r\n";
    std::size_t first = _id.find_first_not_of(Spaces);
    // For " gems " the first other character is at 1 and the last at 4, so 4 characters are taken.
    // Spaces alone give an empty ID.
    return first == std::string::npos ? "" : _id.substr(first, _id.find_last_not_of(Spaces) - first + 1);
}

void ProductID::Describe(Engine::TypeBuilder<ProductID>& type) {
    type.OnlyField(&ProductID::_id).FormerName("ID").Names("product");
    type.Saved("ID", &ProductID::_id);
}

}  // namespace Orvo::Purchasing
