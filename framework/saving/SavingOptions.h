#pragma once

#include "engine/objects/Component.h"

namespace Orvo::Saving {

// Lets designers choose how strictly saves are read. The options are applied when the component is created.
class SavingOptions : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SavingOptions>& type);

protected:
    void OnCreate() override;

private:
    bool _warnAboutMissingMember = false;
    bool _ignoreMissingTypeInBinder = true;
};

// Adds former names of classes, so that old saves can be read after a class was renamed. Applied when the component is created.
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
