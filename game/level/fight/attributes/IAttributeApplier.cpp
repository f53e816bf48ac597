/*
 * Resolves attribute fields to their values at a level and hands them to an applier or a callback.
 * Null fields and fields without a definition are skipped, because the receiver gets the
 * definition by reference.
 */
#include "game/level/fight/attributes/IAttributeApplier.h"

#include "engine/types/Type.h"

namespace Entities::Level {

void ApplyAttributes(IAttributeApplier& applier, const AttributeFields& fields, int level) {
    for (const auto& field : fields) {
        if (field && field->Definition()) applier.ApplyAttribute(*field->Definition(), field->GetValue(level));
    }
}

void AttributeScope::Describe(Engine::TypeBuilder<AttributeScope>& type) {
    type.Both("id", &AttributeScope::_ID);
    type.Both<&AttributeScope::_attributes>();
}

void ForEachScopedAttribute(const AttributeScopes& scopes, std::string_view id, int level,
                            Engine::FunctionRef<void(const AttributeDefinition&, AttributeValue)> apply) {
    if (id.empty()) return;
    for (const AttributeScope& scope : scopes) {
        // The search goes on after a match, so groups that share an ID are all applied, the later
        // ones last.
        if (scope.ID() != id) continue;
        for (const auto& field : scope.Attributes()) {
            if (field && field->Definition()) apply(*field->Definition(), field->GetValue(level));
        }
    }
}

}  // namespace Entities::Level
