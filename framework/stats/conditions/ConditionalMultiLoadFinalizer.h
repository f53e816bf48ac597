#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/core/loader/ILoadFinalizer.h"

namespace Orvo::Loader {

// Opens the first view after loading. Tries its records in order, until a condition holds and its view opens.
class ConditionalMultiLoadFinalizer : public ILoadFinalizer {
public:
    struct Record {
        std::shared_ptr<Conditions::ICondition> Condition;
        std::shared_ptr<ILoadFinalizer> Finalizer;

        static void Describe(Engine::TypeBuilder<Record>& type);
    };

    static void Describe(Engine::TypeBuilder<ConditionalMultiLoadFinalizer>& type);
    explicit ConditionalMultiLoadFinalizer(std::vector<Record> records = {}) : _conditionalRecords(std::move(records)) {}
    Engine::Task<bool> TryFinalizeLoad() override;

private:
    std::vector<Record> _conditionalRecords;
};

}  // namespace Orvo::Loader
