// Examples for reward displays, with rewards that designers choose. They are used in the scene "Showroom".
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardDefinitionDisplays.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/economy/rewards/RewardClaimers.h"

namespace Orvo::Rewards {

// Shows one reward after another in the ARewardInstanceDisplayController on its object.
class RewardInstanceDisplayTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardInstanceDisplayTester>& type) {
        type.Fields<&RewardInstanceDisplayTester::_rewardInstances, &RewardInstanceDisplayTester::_rewardDefinitions,
                    &RewardInstanceDisplayTester::_nextButton>();
    }

    // Shows the reward with this index in the list. Does nothing if the index is out of range.
    void TestReward(std::size_t index) {
        if (index < _rewardInstances.size()) Show(_rewardInstances[index]);
    }
    // Rolls a new reward for each call.
    void TestRewardFromDefinition(std::size_t index) {
        // Empty entries are skipped, and the reward shown before stays visible.
        if (index < _rewardDefinitions.size() && _rewardDefinitions[index]) Show(_rewardDefinitions[index]->CreateReward());
    }

protected:
    void OnStart() override {
        if (_nextButton) _nextButton->Clicked.AddListener({this, &RewardInstanceDisplayTester::TestNext});
        // Shows the first reward right away, so the tester also works without a button.
        TestNext();
    }

private:
    // Treats both lists as one sequence, finished rewards first, and starts again at the end. With
    // 2 rewards and 3 definitions, the fifth call has index 4 and shows the definition at 4 - 2 =
    // 2, and the sixth returns to index 0.
    void TestNext() {
        std::size_t count = _rewardInstances.size() + _rewardDefinitions.size();
        // Also keeps the modulo below from dividing by zero.
        if (count == 0) return;
        std::size_t index = _next++ % count;
        if (index < _rewardInstances.size()) TestReward(index);
        else TestRewardFromDefinition(index - _rewardInstances.size());
    }
    void Show(const Reward& reward) {
        auto* display = GetComponent<ARewardInstanceDisplayController>();
        if (!display) return;
        // Removes the previous reward first, so that only the current one is on screen.
        display->CleanDisplay();
        display->SetRewardInstance(reward);
    }

    RewardList _rewardInstances;
    std::vector<RewardDefinition> _rewardDefinitions;
    Engine::Ref<Engine::Button> _nextButton;
    // Counts up without being reset. The modulo in TestNext turns it into an index.
    std::size_t _next = 0;
};

// Shows reward definitions with their chances, in the RewardDefinitionDisplayController or the SingleRDDisplayController on its object.
class RewardDefinitionDisplayTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardDefinitionDisplayTester>& type) {
        type.Fields<&RewardDefinitionDisplayTester::_rewardDefinitions, &RewardDefinitionDisplayTester::_nextButton>();
    }
    // Serves both kinds of controller, and fills both if the object has both. The fixed display is
    // overwritten in place, while RewardDefinitionDisplayController adds displays and has to be
    // cleaned first.
    void TestReward(std::size_t index) {
        if (index >= _rewardDefinitions.size()) return;
        if (auto* fixed = GetComponent<SingleRDDisplayController>()) fixed->SetRewardDefinition(_rewardDefinitions[index]);
        auto* display = GetComponent<RewardDefinitionDisplayController>();
        if (!display) return;
        display->CleanDisplay();
        display->SetRewardDefinition(_rewardDefinitions[index]);
    }

protected:
    void OnStart() override {
        if (_nextButton) _nextButton->Clicked.AddListener({this, &RewardDefinitionDisplayTester::TestNext});
        TestNext();
    }

private:
    void TestNext() {
        // The check for an empty list also prevents a modulo by zero. With 3 definitions, the
        // fourth call shows the first one again.
        if (!_rewardDefinitions.empty()) TestReward(_next++ % _rewardDefinitions.size());
    }

    std::vector<RewardDefinition> _rewardDefinitions;
    Engine::Ref<Engine::Button> _nextButton;
    std::size_t _next = 0;
};

// Shows the possible rewards of a generator, in the RewardGeneratorDisplayController on its object.
class RewardGeneratorDisplayTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardGeneratorDisplayTester>& type) { type.Field<&RewardGeneratorDisplayTester::_generator>(); }

protected:
    void OnStart() override {
        auto* display = GetComponent<RewardGeneratorDisplayController>();
        // Runs once at the start, so a generator that is assigned later isn't shown.
        if (display && _generator) display->DisplayRewardGenerator(*_generator);
    }

private:
    Engine::Ref<ARewardGenerator> _generator;
};

// Adds an amount to a custom wallet at each tap, and shows its balance.
class WalletTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WalletTester>& type) {
        type.Fields<&WalletTester::_walletID, &WalletTester::_claimer, &WalletTester::_amount, &WalletTester::_content>();
    }

protected:
    void OnStart() override {
        if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &WalletTester::Claim});
        // Shows the balance before the first tap, which is 0 if the wallet doesn't exist yet.
        ShowContent();
    }

private:
    void Claim() {
        auto* currencies = Core::AGame::Service<Currencies::ICurrencyManager>();
        if (!currencies) return;
        // Makes sure that the wallet exists before the claimer is pointed at it by the same ID.
        currencies->GetOrCreateCustomWallet(_walletID);
        _claimer.TrySetWallet(_walletID);
        ClaimResultContext result;
        _claimer.TryClaim(std::make_shared<CurrencyIntRewardInstance>(_amount), result);
        // Reads the balance back from the wallet instead of adding _amount to the shown number, so
        // the display is right even if the claim didn't succeed.
        ShowContent();
    }
    // Only looks the wallet up and doesn't create it. If the service, the wallet or the pocket is
    // missing, the balance counts as 0.
    void ShowContent() const {
        auto* currencies = Core::AGame::Service<Currencies::ICurrencyManager>();
        Currencies::Wallet* wallet = currencies ? currencies->TryGetCustomWallet(_walletID) : nullptr;
        Currencies::CurrencyPocket* pocket = wallet ? wallet->GetCurrencyPocket(_amount.Definition()) : nullptr;
        // Takes the currency from _amount and replaces only the number: with an _amount of 10 and
        // a balance of 30, the display shows 30.
        if (_content) _content->SetAmount(_amount.CopyWithValue(pocket ? pocket->Value() : 0));
    }

    std::string _walletID;
    CustomWalletRewardClaimer _claimer;
    // Used in two ways: as the amount added at each tap, and as the choice of the currency whose
    // balance is shown.
    Currencies::CurrencyAmount _amount;
    Engine::Ref<Currencies::CurrencyDisplay> _content;
};

}  // namespace Orvo::Rewards
