#include "framework/saving/SavingOptions.h"

#include "engine/types/Type.h"
#include "framework/saving/SaveSerializer.h"

namespace Orvo::Saving {

void SavingOptions::OnCreate() {
    SaveSerializer::WarnAboutMissingMember = _warnAboutMissingMember;
    SaveSerializer::IgnoreMissingTypeInBinder = _ignoreMissingTypeInBinder;
}

void JsonDocTypeBinderFixer::OnCreate() {
    auto& aliases = SaveSerializer::TypeAliases;
    for (const AliasName& name : _nameToTypeBinds) {
        auto known = aliases.find(name.existingName);  // the existing name may be an alias itself
        aliases[name.alias] = std::string(known == aliases.end() ? name.existingName : known->second);
    }
}

void SavingOptions::Describe(Engine::TypeBuilder<SavingOptions>& type) {
    type.Fields<&SavingOptions::_warnAboutMissingMember, &SavingOptions::_ignoreMissingTypeInBinder>();
}
void JsonDocTypeBinderFixer::AliasName::Describe(Engine::TypeBuilder<AliasName>& type) {
    type.Fields<&AliasName::alias, &AliasName::existingName>();
}
void JsonDocTypeBinderFixer::Describe(Engine::TypeBuilder<JsonDocTypeBinderFixer>& type) { type.Field<&JsonDocTypeBinderFixer::_nameToTypeBinds>(); }

}  // namespace Orvo::Saving
