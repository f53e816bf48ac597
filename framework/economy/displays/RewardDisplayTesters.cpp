#include "framework/economy/displays/RewardDisplayTesters.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/economy/currencies/ICurrencyManager.h"

namespace Orvo::Rewards {

void RewardInstanceDisplayTester::TestReward(std::size_t index) {
    if (index < _rewardInstances.size()) Show(_rewardInstances[index]);
}

void RewardInstanceDisplayTester::TestRewardFromDefinition(std::size_t index) {
    if (index < _rewardDefinitions.size() && _rewardDefinitions[index]) Show(_rewardDefinitions[index]->CreateReward());
}

void RewardInstanceDisplayTester::Show(const Reward& reward) {
    auto* display = GetComponent<ARewardInstanceDisplayController>();
    if (!display) return;
    display->CleanDisplay();
    display->SetRewardInstance(reward);
}

void RewardInstanceDisplayTester::OnStart() {
    if (_nextButton) _nextButton->Clicked.AddListener({this, &RewardInstanceDisplayTester::TestNext});
    TestNext();
}

void RewardInstanceDisplayTester::TestNext() {
    std::size_t count = _rewardInstances.size() + _rewardDefinitions.size();
    if (count == 0) return;
    std::size_t index = _next++ % count;
    if (index < _rewardInstances.size()) TestReward(index);
    else TestRewardFromDefinition(index - _rewardInstances.size());
}

void RewardDefinitionDisplayTester::TestReward(std::size_t index) {
    if (index >= _rewardDefinitions.size()) return;
    if (auto* fixed = GetComponent<SingleRDDisplayController>()) fixed->SetRewardDefinition(_rewardDefinitions[index]);
    auto* display = GetComponent<RewardDefinitionDisplayController>();
    if (!display) return;
    display->CleanDisplay();
    display->SetRewardDefinition(_rewardDefinitions[index]);
}

void RewardDefinitionDisplayTester::OnStart() {
    if (_nextButton) _nextButton->Clicked.AddListener({this, &RewardDefinitionDisplayTester::TestNext});
    TestNext();
}

void RewardDefinitionDisplayTester::TestNext() {
    if (!_rewardDefinitions.empty()) TestReward(_next++ % _rewardDefinitions.size());
}

void RewardGeneratorDisplayTester::OnStart() {
    auto* display = GetComponent<RewardGeneratorDisplayController>();
    if (display && _generator) display->DisplayRewardGenerator(*_generator);
}

void WalletTester::OnStart() {
    if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &WalletTester::Claim});
    ShowContent();
}

void WalletTester::Claim() {
    auto* currencies = Core::AGame::Service<Currencies::ICurrencyManager>();
    if (!currencies) return;
    currencies->GetOrCreateCustomWallet(_walletID);
    _claimer.TrySetWallet(_walletID);
    ClaimResultContext result;
    _claimer.TryClaim(std::make_shared<CurrencyIntRewardInstance>(_amount), result);
    ShowContent();
}

void WalletTester::ShowContent() const {
    auto* currencies = Core::AGame::Service<Currencies::ICurrencyManager>();
    Currencies::Wallet* wallet = currencies ? currencies->TryGetCustomWallet(_walletID) : nullptr;
    Currencies::CurrencyPocket* pocket = wallet ? wallet->GetCurrencyPocket(_amount.Definition()) : nullptr;
    if (_content) _content->SetAmount(_amount.CopyWithValue(pocket ? pocket->Value() : 0));
}

void RewardInstanceDisplayTester::Describe(Engine::TypeBuilder<RewardInstanceDisplayTester>& type) {
    type.Fields<&RewardInstanceDisplayTester::_rewardInstances, &RewardInstanceDisplayTester::_rewardDefinitions,
                &RewardInstanceDisplayTester::_nextButton>();
}
void RewardDefinitionDisplayTester::Describe(Engine::TypeBuilder<RewardDefinitionDisplayTester>& type) {
    type.Fields<&RewardDefinitionDisplayTester::_rewardDefinitions, &RewardDefinitionDisplayTester::_nextButton>();
}
void RewardGeneratorDisplayTester::Describe(Engine::TypeBuilder<RewardGeneratorDisplayTester>& type) {
    type.Field<&RewardGeneratorDisplayTester::_generator>();
}
void WalletTester::Describe(Engine::TypeBuilder<WalletTester>& type) {
    type.Fields<&WalletTester::_walletID, &WalletTester::_claimer, &WalletTester::_amount, &WalletTester::_content>();
}

}  // namespace Orvo::Rewards
