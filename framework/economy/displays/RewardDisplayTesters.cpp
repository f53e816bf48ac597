#include "framework/economy/displays/RewardDisplayTesters.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"

namespace Orvo::Rewards {

void RewardInstanceDisplayTester::TestReward(std::size_t index) {
    if (index < _rewardInstances.size()) Show(_rewardInstances[index]);
}

void RewardInstanceDisplayTester::TestRewardFromDefinition(std::size_t index) {
    if (index < _rewardDefinitions.size() && _rewardDefinitions[index]) Show(_rewardDefinitions[index]->CreateReward());
}

void RewardInstanceDisplayTester::Show(const Reward& reward) {
    auto* display = GetComponent<RewardInstanceDisplayController>();
    if (!display) return;
    display->CleanDisplay();
    display->SetRewardInstance(reward);
}

void RewardInstanceDisplayTester::OnStart() {
    if (_nextButton) _nextButton->Clicked.AddListener({this, &RewardInstanceDisplayTester::TestNext});
    TestNext();
}

void RewardInstanceDisplayTester::TestNext() {
    std::size_t all = _rewardInstances.size() + _rewardDefinitions.size();
    if (all == 0) return;
    std::size_t index = _next++ % all;
    if (index < _rewardInstances.size()) TestReward(index);
    else TestRewardFromDefinition(index - _rewardInstances.size());
}

void RewardDefinitionDisplayTester::TestReward(std::size_t index) {
    auto* display = GetComponent<RewardDefinitionDisplayController>();
    if (!display || index >= _rewardDefinitions.size()) return;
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

void RewardInstanceDisplayTester::Describe(Engine::TypeBuilder<RewardInstanceDisplayTester>& type) {
    type.Fields<&RewardInstanceDisplayTester::_rewardInstances, &RewardInstanceDisplayTester::_rewardDefinitions,
                &RewardInstanceDisplayTester::_nextButton>();
}
void RewardDefinitionDisplayTester::Describe(Engine::TypeBuilder<RewardDefinitionDisplayTester>& type) {
    type.Fields<&RewardDefinitionDisplayTester::_rewardDefinitions, &RewardDefinitionDisplayTester::_nextButton>();
}
static const std::tuple<Engine::Described<RewardInstanceDisplayTester>, Engine::Described<RewardDefinitionDisplayTester>> described;

}  // namespace Orvo::Rewards
