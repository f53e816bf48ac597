#include "framework/economy/rewards/UnknownRewards.h"

#include "engine/Log.h"
#include "framework/economy/rewards/DrawInAdvance.h"
#include "framework/economy/rewards/RewardUtils.h"

namespace Orvo::Rewards {

Reward UnknownReward::GetCopy() const {
    auto* progress = Core::AGame::Service<IRewardGeneratorContextProvider>();
    auto generate = [&] { return Preset->TryGenerateReward(true, progress ? progress->GetContext() : nullptr); };
    Reward reward = Preset ? DrawInAdvance(Json, generate) : nullptr;
    return RewardUtils::IsEmpty(reward) ? std::make_shared<UnknownReward>(*this) : reward;
}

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

Reward TakeUnknownParts(Reward& reward) {
    RewardList known, unknown;
    for (const Reward& part : RewardUtils::FlattenRewardInstanceToList(reward))
        (Engine::Is<UnknownReward>(part.get()) ? unknown : known).push_back(part);
    Reward knownReward = RewardUtils::FromList(std::move(known));
    if (unknown.empty() || RewardUtils::IsEmpty(knownReward)) return nullptr;
    reward = std::move(knownReward);
    return RewardUtils::FromList(std::move(unknown));
}

template <class T, class TUnknown>
class RewardConverter : public Saving::UnknownConverter<T, TUnknown> {
    using typename Saving::UnknownConverter<T, TUnknown>::Pointer;

    void ReadKnown(const Engine::JsonReader& reader, const Engine::Type& type, Pointer& reward) override {
        if constexpr (std::is_same_v<T, IRewardInstance>) {
            // The reward of an unknown preset was saved as that preset. GetCopy generates it, because saves are read before all services are loaded.
            // An unknown member is an error here, because it may be misspelt: without it, the preset would generate a reward that can't be claimed.
            if (type.Is<ARewardPreset>()) {
                auto unknown = Saving::MakeUnknown<UnknownReward>(reader);
                Engine::JsonSerializer strict = reader.Serializer();
                strict.settings.failOnUnknownMembers = true;
                strict.settings.onError = nullptr;
                unknown->Preset = strict.ReadTree<std::shared_ptr<ARewardPreset>>(reader.Value());
                reward = std::move(unknown);
                return;
            }
        }
        const int previousCount = Saving::UnknownReferences;
        const bool wasPart = std::exchange(Saving::RefusesPartialObjects, true);
        bool isRead = Engine::Guarded("Reading a saved reward", [&] { Engine::KindOf<Pointer>().Read(reader, &reward); });
        Saving::RefusesPartialObjects = wasPart;
        if (!isRead) ++Saving::UnknownReferences;
        // If a value or a definition is unknown, such as the tower to which cards belong, the whole reward is.
        if (std::exchange(Saving::UnknownReferences, previousCount) != previousCount) reward = Saving::MakeUnknown<TUnknown>(reader);
    }
};
static const Saving::KeepsUnknown<RewardConverter<IRewardInstance, UnknownReward>> rewards;
static const Saving::KeepsUnknown<RewardConverter<ARewardPreset, UnknownRewardPreset>> presets;

}  // namespace Orvo::Rewards
