#include "framework/economy/tests/EconomyTest.h"
#include "services/ads/skips/SkipitsManager.h"

namespace Orvo::Skipits {
namespace {

// A gem spares a film.
class SkipsTest : public Currencies::EconomyTest {
protected:
    SkipsTest() {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "Orvo.View.WindowDefinitionsProvider", "asset": "data/windows"}]})");
        Write("data/windows", R"({"$type": "WindowDefinitionsProvider", "definitions": ["data/sale"]})");
        Write("data/sale", R"({"$type": "WindowDefinition", "ID": "sale", "templateObjectReference": "templates/notThere"})");
        Write("data/shown", R"({"$type": "PersistentDateTimeVariable", "saveID": "shown", "dataContainerDefinition": "data/progress"})");
        Write("data/offer", R"({"$type": "SkipitsOfferConfig", "lastOfferShownTime": "data/shown", "offerWindow": "data/sale"})");
    }
    void Open(const std::string& config) {
        Write("data/skips", R"({"$type": "SkipitsConfig", "enableSkipits": true, "offer": "data/offer", )" + config + "}");
        Write("templates/skips", R"({"name": "Skips", "components": [{"$type": "SkipitsManager", "config": "data/skips", "currency": "data/gems"},
            {"$type": "WindowManager", "topUI": "#Skips/Top", "mainUI": "#Skips/Top", "bottomUI": "#Skips/Top"}],
            "children": [{"name": "Top", "components": ["RectTransform", "Canvas"]}]})");
        Restart();
        auto& object = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/skips"));
        for (auto* service : object.GetComponents<Loader::ILoadable>()) service->Load({});
        Frame();
    }
    SkipResult Ask() {
        Engine::Task<SkipResult> answer = SkipitsManager::TryToSkip("door", nullptr);
        for (int i = 0; i < 50 && !answer.IsDone(); ++i) Frame();
        return answer.Result();
    }
};

TEST_F(SkipsTest, WhoCantBeOfferedTokensSeesTheFilm) {
    Open(R"("showInsufficientSkipCurrency": false)");
    auto* offer = Engine::Assets::Load<SkipitsOfferConfig>("data/offer");
    ASSERT_TRUE(offer->IsDue());
    EXPECT_EQ(Ask(), SkipResult::Video);
    EXPECT_TRUE(offer->IsDue()) << "Its window never came up";
}

TEST_F(SkipsTest, ATokenIsSpentOnlyWhereItIsOffered) {
    for (auto [config, answer, left] : {std::tuple(R"("enableChoice": false)", SkipResult::Skip, 0), {R"("forceDisableCurrencySkip": true)", SkipResult::Video, 1},
                                        {R"("freeSkipRequirement": {"$type": "CompoundRequirement"})", SkipResult::Skip, 1}}) {
        Open(config);
        Money().SetCurrency({gems, 1});
        EXPECT_EQ(Ask(), answer) << config;
        EXPECT_EQ(Balance(gems), left) << config;
    }
}

}  // namespace
}  // namespace Orvo::Skipits
