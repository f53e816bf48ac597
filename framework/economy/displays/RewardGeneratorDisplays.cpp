/*
 * Shows what a reward generator can give. DisplayRewardGenerator hands the generator to the first
 * config that accepts it, and the configs here call back into the controller with records or a
 * compact display. A record with a nested generator starts the same path again, with its modifier
 * on the _modifiers stack. Other records are shown by the first fitting record display or, failing
 * that, as an example reward in the fallback displays, where amounts of the same currency or item
 * are added up in one display.
 */
#include "framework/economy/displays/RewardGeneratorDisplays.h"

#include <ranges>
#include <set>
#include <typeindex>

#include "engine/math/Truncate.h"
#include "engine/objects/Instantiate.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardStacks.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/ui/view/ViewPass.h"

namespace Orvo::Rewards {

void ABaseRewardPresetDisplay::ReportInvalidPreset(const ARewardPreset& preset) {
    Debug::LogError(fmt::format("Trying to display invalid reward preset {}", Engine::Type::NameOf(preset)));
}

void BundleDisplayConfig::DisplayReward(const ARewardGenerator& generator, RewardGeneratorDisplayController& controller,
                                        const GeneratorContext* context) const {
    auto* bundle = Engine::As<const BundleDefinition>(&generator);
    if (!bundle) return Debug::LogError(fmt::format("Trying to display invalid reward generator {}", generator.ToString()));
    // The override of the config wins over the default of the bundle. Expanded shows each record
    // by itself; any other strategy needs a compact display, and without one nothing is shown.
    DisplayStrategyType strategy = _overrideDisplayStrategy ? _overridenStrategyType : bundle->RewardDisplayStrategyPreset().DefaultDisplayStrategy;
    if (strategy == DisplayStrategyType::Expanded) controller.DisplayReward(bundle->Records(), context);
    else if (_compactDisplay) controller.DisplayReward(*_compactDisplay, *bundle, context);
}

void BundleDisplayConfig::Describe(Engine::TypeBuilder<BundleDisplayConfig>& type) {
    type.Fields<&BundleDisplayConfig::_compactDisplay, &BundleDisplayConfig::_overrideDisplayStrategy,
                &BundleDisplayConfig::_overridenStrategyType>();
}

void TieredBundleDisplayConfig::DisplayReward(const ARewardGenerator& generator, RewardGeneratorDisplayController& controller,
                                              const GeneratorContext* context) const {
    auto* bundle = Engine::As<const TieredBundleDefinition>(&generator);
    auto* tier = Engine::As<const TieredBundleGeneratorContext>(context);
    // The tier comes from the context, so nothing is shown without a tiered context or a record
    // for that tier. The same context is passed on, so the record is shown at once even during a
    // view pass.
    auto* record = bundle && tier ? bundle->TryGetRecord(tier->Tier) : nullptr;
    if (record) controller.DisplayReward(*record, context);
}

void RewardGeneratorDisplayPreset::Describe(Engine::TypeBuilder<RewardGeneratorDisplayPreset>& type) {
    type.Fields<&RewardGeneratorDisplayPreset::GeneratorRecordDisplays, &RewardGeneratorDisplayPreset::GeneratorDisplays>();
}

// If a parent view is showing or hiding its children (see ViewPass), calls `show` at the end of the frame and returns true. A call with a context is
// never delayed, because the context may be destroyed before the end of the frame.
bool RewardGeneratorDisplayController::IsDelayed(const GeneratorContext* context, std::function<void()> show) {
    if (context || !View::ViewPass::IsRunning()) return false;
    _waiting.push_back(std::move(show));
    if (_waiting.size() == 1) ShowWaiting();
    return true;
}

Engine::Task<> RewardGeneratorDisplayController::ShowWaiting() {
    co_await Engine::Next(Engine::FramePhase::LateUpdate);
    // The queue is emptied before the entries run, because each of them may queue itself again if
    // another pass is running, which then starts a new wait.
    for (const auto& show : std::exchange(_waiting, {})) show();
}

void RewardGeneratorDisplayController::DisplayRewardGenerator(const ARewardGenerator& generator, const GeneratorContext* context) {
    // The reference is still valid at the end of the frame, because the generator is a data asset.
    if (IsDelayed(context, [this, &generator] { DisplayRewardGenerator(generator); })) return;
    for (const auto& config : _displays->GeneratorDisplays) {
        if (config && config->CanBeDisplayed(generator)) return config->DisplayReward(generator, *this, context);
    }
    Debug::LogError(fmt::format("Missing display strategy controller for reward generator : {}, skipping", generator.ToString()));
}

void RewardGeneratorDisplayController::DisplayReward(const std::vector<GeneratorRecord>& records, const GeneratorContext* context) {
    for (const GeneratorRecord& record : records) DisplayReward(record, context);
}

static std::set<std::type_index> KindsOf(const RewardList& rewards) {
    // A sorted set, because std::ranges::includes needs sorted input. Each type is kept once,
    // however many rewards have it.
    std::set<std::type_index> kinds;
    for (const Reward& reward : rewards) {
        for (const Reward& part : RewardUtils::FlattenRewardInstanceToList(reward)) {
            const IRewardInstance& reward = *part;
            kinds.insert(typeid(reward));
        }
    }
    return kinds;
}

void RewardGeneratorDisplayController::DisplayReward(const GeneratorRecord& record, const GeneratorContext* context) {
    if (IsDelayed(context, [this, record] { DisplayReward(record); })) return;
    const auto& preset = record.RewardPreset();
    if (!preset || !_parentTransform) return;
    auto* nested = Engine::As<ARewardGeneratorPreset>(preset.get());
    if (nested && nested->BaseGenerator()) {
        // The modifier stays on the stack just while the nested generator is shown, so it affects
        // the records inside and none that follow. A call during a view pass has already been put
        // off at the top of this method, so the nested call does its work between push and pop.
        if (nested->Modifier()) _modifiers.push_back(nested->Modifier());
        DisplayRewardGenerator(*nested->BaseGenerator(), context);
        if (nested->Modifier()) _modifiers.pop_back();
        return;
    }
    Reward example = record.TryGenerateReward(true, context);
    if (!example || Engine::Is<EmptyRewardInstance>(example.get())) return;

    std::set<std::type_index> kinds = KindsOf({example});
    RewardList modified = WithModifiers(example, context);
    // True if the modifiers made a kind of the example disappear. Cards replaced by currency give
    // {currency}, which doesn't include {card}, so the record displays are skipped, as they
    // receive the unmodified preset. Cards with extra currency still include {card}, and a record
    // display can be used.
    bool becomesAnotherKind = !_modifiers.empty() && !std::ranges::includes(KindsOf(modified), kinds);
    for (const auto& display : _displays->GeneratorRecordDisplays) {
        if (!becomesAnotherKind && display && display->CanDisplayReward(*preset)) {
            return Engine::Instantiate(*display, _parentTransform.Get()).DisplayReward(preset, context);
        }
    }
    for (const Reward& part : modified) DisplayRewardInstance(part);
}

// Applies _modifiers to the example reward. A modifier can replace a reward by another type, for example unusable cards by currency.
RewardList RewardGeneratorDisplayController::WithModifiers(const Reward& example, const GeneratorContext* context) const {
    auto modified = std::make_shared<MultiRewardInstance>();
    modified->AddReward(example);
    // The modifier of the innermost generator was pushed last and is applied first. With an outer
    // A and an inner B, B changes the example and A then works on the result.
    for (const auto& modifier : _modifiers | std::views::reverse) modifier->ModifyReward(modified, context);
    return modified->Rewards();
}

void RewardGeneratorDisplayController::DisplayRewardInstance(const Reward& reward) {
    if (!_fallbackRewardInstancePreset || TryAddToShown(reward)) return;
    auto remember = [this](const Reward& part, ABaseRewardInstanceDisplay& display) {
        bool hasAmount = Engine::Is<ACurrencyRewardInstance>(part.get()) || Engine::Is<IStackableReward>(part.get());
        // A copy is stored, because TryAdd later changes the amount of the stored reward in place.
        if (hasAmount) _shownAmounts.emplace_back(part->GetCopy(), &display);
    };
    MultiRewardInstanceDisplay::DisplayRewardInstance(reward, *_parentTransform, _fallbackRewardInstancePreset->Displays, remember);
}

// Adds the amount of another reward to `sum` and returns true if both contain the same currency or item.
static bool TryAdd(IRewardInstance& sum, const IRewardInstance& other) {
    auto* currency = Engine::As<ACurrencyRewardInstance>(&sum);
    auto* otherCurrency = Engine::As<const ACurrencyRewardInstance>(&other);
    if (currency && otherCurrency) return CurrencyRewardsExtensionMethods::TrySumUp(*currency, *otherCurrency);
    auto* stack = Engine::As<IStackableReward>(&sum);
    auto* added = Engine::As<const IStackableReward>(&other);
    // Stacks must have the same class and the same StackedThing. An empty StackedThing doesn't
    // identify an item, so two of them don't count as equal.
    bool isSame = stack && added && typeid(sum) == typeid(other) && !added->StackedThing().empty() && stack->StackedThing() == added->StackedThing();
    // The sum is formed as a double, because int could overflow: 2,000,000,000 twice is more than
    // the usual int maximum of 2,147,483,647.
    if (isSame) stack->SetAmount(Engine::Truncate<int>(double(stack->Amount()) + added->Amount()));
    return isSame;
}

// If the currency or item of the reward is already shown, adds the amount to the existing display and returns true. So each of them is shown only once.
bool RewardGeneratorDisplayController::TryAddToShown(const Reward& example) {
    for (const auto& [sum, display] : _shownAmounts) {
        // TryAdd comes last, because it changes the sum when it succeeds. An entry whose display
        // is gone is passed over before that, so the reward can get a new display. If 100 coins
        // are shown and 50 more follow, the existing display is set again with 150.
        if (!example || !display || !TryAdd(*sum, *example)) continue;
        display->SetRewardInstance(sum);
        return true;
    }
    return false;
}

void RewardGeneratorDisplayController::DisplayReward(const ACompactRewardGeneratorDisplay& display, const ARewardGenerator& generator,
                                                     const GeneratorContext* context) {
    if (_parentTransform) Engine::Instantiate(display, _parentTransform.Get()).DisplayReward(generator, context);
}

void RewardGeneratorDisplayController::Describe(Engine::TypeBuilder<RewardGeneratorDisplayController>& type) {
    type.Field<&RewardGeneratorDisplayController::_displays>().Needed();
    type.Field<&RewardGeneratorDisplayController::_parentTransform>().Needed();
    // This field may stay empty; DisplayRewardInstance then shows nothing.
    type.Field<&RewardGeneratorDisplayController::_fallbackRewardInstancePreset>();
}
static const Engine::Described<SimpleCompactRewardGeneratorDisplay, TieredBundleDisplayConfig> described;

}  // namespace Orvo::Rewards
