#pragma once

#include <set>

#include "engine/objects/Component.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/Fwd.h"
#include "services/purchasing/LocalStoreBook.h"
#include "services/purchasing/StoreController.h"

namespace Orvo::Purchasing {

// Simulated errors of a store, for designers and tests.
enum class StoreTrouble {
    None = 0,
    Unreachable = 1,  // there is no connection
    Refuse = 2,       // the payment is declined; subscriptions aren't renewed and end
    Defer = 3,        // another person has to approve the purchase, which happens at the next connection
    Disconnect = 4,   // the connection is lost after the payment, before the answer arrives
    AnswerLate = 5,
    AnswerTwice = 6,
    DeliverAfterRestart = 7,  // the answer arrives after the next start
    LoseAnswer = 8,           // there is no answer, but the store lists the order
    RefusePaid = 9,           // the purchase is reported as failed, although the player has paid
    ListLate = 10,            // the player closes the page after the payment, and the store lists the order some seconds later
    Silent = 11,              // requests get no answer at all
};

struct LocalStoreProduct {
    static void Describe(Engine::TypeBuilder<LocalStoreProduct>& type);
    std::string ID;
    Localization::EngineLocalizedString Title, Description;
    DataStructures::Decimal Price;
    int Days = 30;       // length of a subscription period
    std::string OnlyIn;  // name of the only store that sells the product; empty: all stores
};

// The products of the simulated stores.
class LocalStoreCatalog : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<LocalStoreCatalog>& type);
    const LocalStoreProduct* Find(const std::string& id, std::string_view store) const;
    const std::string& Currency() const { return _currency; }
    // Returns the price in the format of the player's language.
    std::string PriceText(const LocalStoreProduct& product) const;
    // Returns the product with the texts that ask whether to end its subscription.
    StoreProduct QuestionToEnd(StoreProduct product) const;

private:
    std::string _currency = "EUR";
    Localization::EngineLocalizedString _priceText;  // parameter: PRICE
    Localization::EngineLocalizedString _endText, _endButton;
    std::vector<LocalStoreProduct> _products;
};

// The part that all simulated stores share. It asks the player in a window, charges nothing, and simulates errors.
class ASimulatedStore : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ASimulatedStore>& type);
    StoreTrouble Trouble() const { return _trouble; }
    void SetTrouble(StoreTrouble trouble) { _trouble = trouble; }

protected:
    struct ConnectionLost : std::runtime_error {
        ConnectionLost() : runtime_error("The connection to the store was lost") {}
    };

    const LocalStoreCatalog& Catalog() const { return *_catalog; }
    bool HasCatalog() const { return static_cast<bool>(_catalog); }
    // Waits until the store answers. Throws if there is no connection.
    Engine::Task<> WaitForAnswer() const;
    // Returns whether the player agrees. If no window is set, returns true.
    Engine::Task<bool> AskPlayer(StoreProduct product);
    bool IsAsking() const { return _isAsking; }
    // Asks the player and calls `charge`, which completes the order and writes it into the store's book. The answer may be an error, late, or
    // missing.
    Engine::Task<LocalOrder> Sell(StoreProduct product, std::function<LocalOrder(LocalOrder)> charge);
    // Returns the orders that the store lists.
    std::vector<LocalOrder> ListedOrders(const LocalStoreBook& book) const;

private:
    Engine::Ref<LocalStoreCatalog> _catalog;
    Engine::Ref<View::WindowDefinition> _dialog;
    StoreTrouble _trouble = StoreTrouble::None;
    float _answerSeconds = 0;
    float _lateAnswerSeconds = 40, _lateListingSeconds = 20;
    bool _isAsking = false;
    std::set<std::string> _unlistedOrders;  // transactions that the store doesn't list yet
};

}  // namespace Orvo::Purchasing
