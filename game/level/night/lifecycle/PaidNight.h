#pragma once

#include <memory>
#include <optional>

#include "engine/Fwd.h"
#include "engine/objects/Ref.h"
#include "framework/economy/currencies/CurrencyAmount.h"

namespace Entities::Level {

class ALevelContext;
class UnfinishedLevelVariable;
struct UnfinishedLevel;
enum class RunResultType;

// Stores the run for which the player has paid. Until the run starts, the price can be refunded. After the start, the progress of the run is saved,
// so that the player can continue it if the game was closed. The saved run is deleted when its reward is granted.
class PaidNight {
public:
    static void Describe(Engine::TypeBuilder<PaidNight>& type);

    // Stores the price, so that it can be refunded. Must be called in the same frame as the payment, so that both are written in one save.
    void RecordPayment(const Orvo::Currencies::CurrencyAmount& price);
    // Saves the current state of the level. Called at the start of each wave, after each card, and when the run is decided.
    void SaveProgress(std::optional<RunResultType> outcome = {});
    // Deletes the saved run. Must be called in the same frame as the reward is granted, so that both are written in one save.
    void DeleteSavedRun();
    // Deletes the saved run. Refunds the price if the run hasn't started.
    void ReturnPrice();

    // Returns the run in which the game was closed, or null.
    std::shared_ptr<UnfinishedLevel> Unfinished() const;
    void ReturnPriceOfUnfinished(const ALevelContext& level);

    static void Refund(const Orvo::Currencies::CurrencyAmount& price);

private:
    void CountPrice();

    Engine::Ref<UnfinishedLevelVariable> _saved;
    Orvo::Currencies::CurrencyAmount _price;  // price of a run that hasn't started
};

}  // namespace Entities::Level
