#pragma once

#include "engine/objects/Component.h"

namespace Orvo::Saving {

// Lets designers choose how strictly saves are read. It acts when it is created.
class SavingOptions : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SavingOptions>& type);

protected:
    void OnCreate() override;

private:
    bool _warnAboutMissingMember = false;
    bool _ignoreMissingTypeInBinder = true;
};

// Makes classes readable under further names, for saves from before a class was renamed. It acts when it is created.
class JsonDocTypeBinderFixer : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<JsonDocTypeBinderFixer>& type);

protected:
    void OnCreate() override;

private:
    struct AliasName {
        static void Describe(Engine::TypeBuilder<AliasName>& type);
        std::string alias;
        std::string existingName;
    };
    std::vector<AliasName> _nameToTypeBinds;
};

}  // namespace Orvo::Saving
