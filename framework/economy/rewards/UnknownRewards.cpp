#include "framework/economy/rewards/UnknownRewards.h"

#include "framework/economy/rewards/DrawInAdvance.h"
#include "framework/economy/rewards/RewardUtils.h"

namespace Orvo::Rewards {

Reward UnknownRewardPreset::TryGenerateReward(bool, const IRewardGeneratorContext*) const {
    auto reward = std::make_shared<UnknownReward>();
    reward->Json = Json;
    return reward;
}

bool IsUnknown(const std::shared_ptr<ARewardPreset>& preset) { return Engine::Is<UnknownRewardPreset>(preset.get()); }

bool HasUnknownParts(const Reward& reward) {
    return std::ranges::any_of(RewardUtils::FlattenRewardInstanceToList(reward),
                               [](const Reward& part) { return Engine::Is<UnknownReward>(part.get()); });
}

template <class T, class TUnknown>
class RewardConverter : public Saving::UnknownConverter<T, TUnknown> {
    using typename Saving::UnknownConverter<T, TUnknown>::Pointer;

    void ReadKnown(const Engine::JsonReader& reader, const Engine::Type& type, Pointer& reward) override {
        if constexpr (std::is_same_v<T, IRewardInstance>) {
            // The reward of an unknown preset was saved as that preset. As soon as the preset is known, generates the reward.
            if (type.Is<ARewardPreset>()) {
                auto preset = reader.Read<std::shared_ptr<ARewardPreset>>();
                reward = DrawInAdvance(Saving::TextOf(reader), [&] { return preset->TryGenerateReward(true, nullptr); });
                if (!reward) reward = Saving::MakeUnknown<UnknownReward>(reader);  // a service that it needs isn't loaded yet
                return;
            }
        }
        const int previousCount = Saving::UnknownReferences;
        Engine::KindOf<Pointer>().Read(reader, &reward);
        // If a definition is unknown, such as the tower to which cards belong, the whole reward is.
        if (std::exchange(Saving::UnknownReferences, previousCount) != previousCount) reward = Saving::MakeUnknown<TUnknown>(reader);
    }
};
static const Saving::KeepsUnknown<RewardConverter<IRewardInstance, UnknownReward>> rewards;
static const Saving::KeepsUnknown<RewardConverter<ARewardPreset, UnknownRewardPreset>> presets;

}  // namespace Orvo::Rewards
