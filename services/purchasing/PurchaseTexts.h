/*
 * Answers the text queries of IPurchasingManager with the designers' localized terms, or with a
 * fixed English text where a term is empty. A store class derives from it and passes its own type
 * builder to DescribeTexts, which makes the terms available to the designers.
 */
#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::Purchasing {

// The designers' texts for products without information from the store.
class PurchaseTexts : public IPurchasingManager {
public:
    std::string PendingPurchase() const override { return Text(_pendingPurchaseTitleTerm, "Waiting for approval"); }
    std::string PurchaseInProgressText() const override { return Text(_purchaseInProgressTerm, "Processing..."); }
    std::string MissingAccountText() const override { return Text(_missingAccountTerm, "Unable to connect to the store billing service."); }
    std::string UnavailableTitle() const override { return Text(_unavailableTitleTerm, "N/A"); }
    std::string UnavailableDescription() const override { return Text(_unavailableDescriptionTerm, "Unavailable, probably offline or forbidden"); }
    std::string UnavailablePrice() const override { return Text(_unavailablePriceTerm, "Loading"); }
    std::string MissingProductTitle() const override { return Text(_missingProductTitleTerm, "Missing"); }
    std::string MissingProductDescription() const override { return Text(_missingProductDescriptionTerm, "Something went wrong"); }
    std::string MissingProductPrice() const override { return Text(_missingProductPriceTerm, "N/A"); }

protected:
    using Term = Localization::EngineLocalizedString;
    template <class Store>
    static void DescribeTexts(Engine::TypeBuilder<Store>& type) {
        // The terms are private, so a derived class can't list them itself and has to call this
        // function. Store must derive from PurchaseTexts, or the member pointers don't compile.
        // The word "template" is required because the builder's type depends on Store.
        type.template Fields<&Store::_pendingPurchaseTitleTerm, &Store::_purchaseInProgressTerm, &Store::_missingAccountTerm,
                             &Store::_unavailableTitleTerm, &Store::_unavailableDescriptionTerm, &Store::_unavailablePriceTerm,
                             &Store::_missingProductTitleTerm, &Store::_missingProductDescriptionTerm, &Store::_missingProductPriceTerm>();
    }

private:
    // Chosen anew at each call: while _unavailablePriceTerm is empty, UnavailablePrice() returns
    // "Loading".
    static std::string Text(const Term& term, const char* fallback) { return term.IsEmpty() ? fallback : term.ToString(); }

    // A new text needs a term here, a getter with a fallback and an entry in DescribeTexts.
    // Without that entry the term isn't described to the engine.
    Term _pendingPurchaseTitleTerm, _purchaseInProgressTerm, _missingAccountTerm, _unavailableTitleTerm, _unavailableDescriptionTerm,
        _unavailablePriceTerm, _missingProductTitleTerm, _missingProductDescriptionTerm, _missingProductPriceTerm;
};

}  // namespace Orvo::Purchasing
