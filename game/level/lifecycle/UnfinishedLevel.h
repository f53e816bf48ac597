#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/saving/containers/ABasePersistentVariable.h"

namespace Entities::Level {

class RunInstance;
enum class RunResultType;

// What a night needs to go on where its last wave began, after the game has ended in its middle. One that was decided is only paid.
struct UnfinishedLevel {
    static void Describe(Engine::TypeBuilder<UnfinishedLevel>& type);

    std::shared_ptr<RunInstance> Run;
    std::vector<Orvo::Currencies::CurrencyAmount> Money;  // that of the run alone
    int SkillChoiceIndex = -1;
    std::optional<RunResultType> Outcome;
};

// Holds the text of it, since the night itself goes on.
class UnfinishedLevelVariable : public Orvo::Saving::ABasePersistentVariable<std::string> {
public:
    void Remember(const UnfinishedLevel& level);
    void Forget();
    // None where nothing was left, or this version can't go on with it.
    std::shared_ptr<UnfinishedLevel> Read();

protected:
    std::string GetDefaultValue() override { return "null"; }
    std::string SerializeData(const Engine::JsonSerializer&) override { return _value; }
    void ParseData(std::string_view data, const Engine::JsonSerializer&) override { _value = data; }
};

}  // namespace Entities::Level
