/*
 * Checks that a product ID loses the spaces and tabs around it, but keeps those inside, and how a
 * subscription status reads as text.
 */
#include <gtest/gtest.h>

#include "engine/json/JsonSerializer.h"
#include "services/purchasing/ProductID.h"
#include "services/purchasing/SubscriptionStatus.h"

namespace Orvo::Purchasing {

TEST(Products, TrimSpacesAroundTheirID) {
    EXPECT_EQ(ProductID("  gems small \t").ID(), "gems small");
    EXPECT_EQ(ProductID().ID(), "");
    Engine::JsonSerializer designers({.form = Engine::DataForm::Fields});
    // An ID can be a plain JSON string or an object with the field "ID". Both forms are trimmed.
    for (const char* text : {R"(" gems")", R"({"ID": "gems "})"}) EXPECT_EQ(designers.Read<ProductID>(text), "gems");
}

TEST(Products, DescribeTheStatusOfASubscription) {
    SubscriptionStatus status{.ProductId = "vip", .IsActive = true, .ExpiryUtc = DateTime::Parse("2026-05-01T10:00:00Z"), .IsFreeTrial = true};
    EXPECT_EQ(status.ToString(), "Subscription 'vip': ACTIVE, expires 2026-05-01 10:00:00Z, free-trial");
    EXPECT_EQ(SubscriptionStatus::Inactive("vip").ToString(), "Subscription 'vip': inactive");
}

}  // namespace Orvo::Purchasing
