#include "engine/objects/Component.h"
#include "engine/types/Type.h"
#include "framework/saving/SaveSerializer.h"

namespace Orvo::Saving {

// Lets designers choose how strictly saves are read. The options are applied when the component is created.
class SavingOptions : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SavingOptions>& type) {
        type.Fields<&SavingOptions::_warnAboutMissingMember, &SavingOptions::_ignoreMissingTypeInBinder>();
    }

protected:
    void OnCreate() override {
        SaveSerializer::WarnAboutMissingMember = _warnAboutMissingMember;
        SaveSerializer::IgnoreMissingTypeInBinder = _ignoreMissingTypeInBinder;
    }

private:
    bool _warnAboutMissingMember = false;
    bool _ignoreMissingTypeInBinder = true;
};

// Adds former names of classes, so that old saves can be read after a class was renamed. Applied when the component is created.
class JsonDocTypeBinderFixer : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<JsonDocTypeBinderFixer>& type) { type.Field<&JsonDocTypeBinderFixer::_nameToTypeBinds>(); }

protected:
    void OnCreate() override {
        auto& aliases = SaveSerializer::TypeAliases;
        for (const AliasName& name : _nameToTypeBinds) {
            auto found = aliases.find(name.existingName);  // the existing name may be an alias itself
            aliases[name.alias] = std::string(found == aliases.end() ? name.existingName : found->second);
        }
    }

private:
    struct AliasName {
        static void Describe(Engine::TypeBuilder<AliasName>& type) { type.Fields<&AliasName::alias, &AliasName::existingName>(); }
        std::string alias;
        std::string existingName;
    };
    std::vector<AliasName> _nameToTypeBinds;
};

}  // namespace Orvo::Saving
