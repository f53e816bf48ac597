#pragma once

#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "game/level/ui/OptionalWidgets.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

// Gems as rewards.
namespace Entities::Equipment {

class GemDisplay;

// The player gets copies of the gem.
class GemRewardInstance : public Orvo::Rewards::ARewardInstance, public Orvo::Rewards::IHasAmount {
public:
    static void Describe(Engine::TypeBuilder<GemRewardInstance>& type);
    GemRewardInstance() = default;
    explicit GemRewardInstance(std::shared_ptr<GemInstance> gem, int amount = 1) : _gem(std::move(gem)), _amount(amount) {}

    GemInstance* Gem() const { return _gem.get(); }
    int Amount() const override { return _amount; }
    void SetAmount(int amount) { _amount = amount; }
    void PopulateAnalyticsRewardData(std::vector<Orvo::Rewards::AnalyticsRewardData>& list) const override {
        if (_gem) list.push_back({_gem->AnalyticsID(), _amount});
    }
    // The gem never changes, so copies share it.
    Orvo::Rewards::Reward GetCopy() const override { return std::make_shared<GemRewardInstance>(*this); }

private:
    std::shared_ptr<GemInstance> _gem;
    int _amount = 1;
};

class GemRewardClaimer : public Orvo::Rewards::ARewardClaimer<GemRewardInstance> {
public:
    static void Describe(Engine::TypeBuilder<GemRewardClaimer>&) {}

protected:
    bool CanClaim(const GemRewardInstance& reward) const override;
    bool Claim(GemRewardInstance& reward, Orvo::Rewards::ClaimResultContext& result) override;
};

// Luck chooses whatever designers leave open.
class GemRewardPreset : public Orvo::Rewards::AModifiedRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<GemRewardPreset>& type);
    Orvo::Rewards::Reward TryGenerateReward(bool simplify, const Orvo::Rewards::IRewardGeneratorContext* context) const override;
    int Amount() const { return _amount; }

private:
    int _amount = 1;
    Engine::Ref<Orvo::Rewards::RarityDefinition> _minRarity;
    Engine::Ref<Orvo::Rewards::RarityDefinition> _maxRarity;
    Engine::Ref<EquipmentItemTypeDefinition> _specificEquipmentItemType;
    Engine::Ref<GemBonusDefinition> _specificBonusDefinition;
};

class GemRewardInstanceDisplay : public Orvo::Rewards::ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<GemRewardInstanceDisplay>& type);
    bool CanDisplay(const Orvo::Rewards::IRewardInstance& reward) const override { return Engine::Is<const GemRewardInstance>(&reward); }

protected:
    void DisplayRewardInstance(const Orvo::Rewards::Reward& reward) override;

private:
    Engine::Ref<GemDisplay> _gemDisplay;
    Level::TextRef _amountText;
    std::string _amountTextPrefix = "+";
};

// How many there will be, before luck has chosen them.
class GemRewardPresetDisplay : public Orvo::Rewards::ABaseRewardPresetDisplay {
public:
    static void Describe(Engine::TypeBuilder<GemRewardPresetDisplay>& type);
    bool CanDisplayReward(const Orvo::Rewards::ARewardPreset& preset) const override { return Engine::Is<const GemRewardPreset>(&preset); }
    void DisplayReward(const std::shared_ptr<Orvo::Rewards::ARewardPreset>& preset, const Orvo::Rewards::GeneratorContext* context) override;

private:
    Level::TextRef _amountText;
};

}  // namespace Entities::Equipment
