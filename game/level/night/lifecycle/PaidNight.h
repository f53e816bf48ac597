#pragma once

#include <memory>
#include <optional>

#include "engine/objects/Ref.h"
#include "engine/types/TypeFwd.h"
#include "framework/economy/currencies/CurrencyAmount.h"

namespace Entities::Level {

class ALevelContext;
class UnfinishedLevelVariable;
struct UnfinishedLevel;
enum class RunResultType;

// The night that the player has paid for. Until it begins he may have its price back. From then on each of its moments is saved, so that he
// goes on from there after the game has ended, until he is paid for it.
class PaidNight {
public:
    static void Describe(Engine::TypeBuilder<PaidNight>& type);

    // In one save with the price.
    void Pay(const Orvo::Currencies::CurrencyAmount& price);
    // As the current level is now: as each wave begins, with each card and when it is decided.
    void Remember(std::optional<RunResultType> outcome = {});
    // In the same save that pays for it.
    void Forget();
    // Nothing of one that has begun.
    void ReturnPrice();

    // The one in whose middle the game ended, whether the player left it or lost it.
    std::shared_ptr<UnfinishedLevel> Unfinished() const;
    void ReturnPriceOfUnfinished(const ALevelContext& level);

    static void Return(const Orvo::Currencies::CurrencyAmount& price);

private:
    void CountPrice();

    Engine::Ref<UnfinishedLevelVariable> _saved;
    Orvo::Currencies::CurrencyAmount _price;  // of a night that hasn't begun
};

}  // namespace Entities::Level
