/*
 * Picks the animations of the avatar's face and finds the frame to draw. The TryGet methods choose
 * a clip and skip those without a sheet; GetFrameIndex turns a step into a frame, and GetFrameRect
 * turns the frame into its part of the sheet.
 */
#include "game/level/view/events/AvatarClipSet.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"

namespace Entities::Level {

int AFlipbook::GetFrameIndex(int step) const {
    int count = FrameCount();
    // With a single frame the cycle below would be 0 steps long, and the remainder a division by
    // zero.
    if (count < 2) return 0;
    if (!Loops()) return std::min(step, count - 1);
    if (!_pingPong) return step % count;
    // The first and the last frame come once in a cycle: 4 frames make 6 steps, shown as 0, 1, 2,
    // 3, 2, 1.
    int cycleLength = 2 * count - 2;
    return step % cycleLength < count ? step % cycleLength : cycleLength - step % cycleLength;
}

Engine::Rect AFlipbook::GetFrameRect(int frameIndex) const {
    auto halfTexel = [](float size) { return size > 0 ? 0.5f / size : 0; };
    Engine::Vector2 size = _spriteSheet ? _spriteSheet->Size() : Engine::Vector2(0), inset(halfTexel(size.x), halfTexel(size.y));
    Engine::Vector2 cell(1 / static_cast<float>(Columns()), 1 / static_cast<float>(Rows()));
    auto column = static_cast<float>(frameIndex % Columns()), row = static_cast<float>(frameIndex / Columns());
    // V grows upwards while rows count from the top. In a sheet of 8 by 4, frame 9 is in column 1
    // and row 1, so its lower left corner is at 0.125 and 1 - 2 * 0.25 = 0.5.
    Engine::Vector2 corner(column * cell.x, 1 - (row + 1) * cell.y);
    return {corner + inset, cell - 2.0f * inset};
}

void AvatarClipSet::Prepare() const {
    auto prepare = [](const AFlipbook& book) {
        if (book.SpriteSheet()) book.SpriteSheet()->Prepare();
    };
    std::ranges::for_each(_clips, prepare);
    std::ranges::for_each(_transitions, prepare);
    std::ranges::for_each(_reactions, prepare);
}

const MoodClip* AvatarClipSet::TryGetClip(AvatarMood mood) const {
    // Of several valid clips for one mood, the first in the list wins.
    auto found = std::ranges::find_if(_clips, [&](const MoodClip& clip) { return clip.Mood == mood && clip.IsValid(); });
    return found != _clips.end() ? &*found : nullptr;
}

const TransitionClip* AvatarClipSet::TryGetTransition(AvatarMood from, AvatarMood to) const {
    auto fits = [&](const TransitionClip& clip) { return clip.From == from && clip.To == to && clip.IsValid(); };
    auto found = std::ranges::find_if(_transitions, fits);
    return found != _transitions.end() ? &*found : nullptr;
}

const ReactionClip* AvatarClipSet::TryGetReaction(AvatarReaction trigger, AvatarMood mood) const {
    // Clips for just this mood go before those for any mood, however many there are of the latter.
    for (bool anyMood : {false, true}) {
        const ReactionClip* picked = nullptr;
        int count = 0;
        for (const ReactionClip& clip : _reactions) {
            if (clip.Trigger != trigger || !clip.IsValid() || clip.AnyMood != anyMood || (!anyMood && clip.ForMood != mood)) continue;
            // The n-th fitting clip replaces the pick with a chance of 1 in n, so three clips end
            // with a third each, in one pass and without a list of candidates. The clip's own
            // Chance and Cooldown play no part here.
            if (Engine::Random::Separately([&] { return Engine::Random::Range(0, ++count); }) == 0) picked = &clip;
        }
        if (picked) return picked;
    }
    return nullptr;
}

void AFlipbook::Describe(Engine::TypeBuilder<AFlipbook>& type) {
    type.Fields<&AFlipbook::_spriteSheet, &AFlipbook::_columns, &AFlipbook::_rows, &AFlipbook::_frameCount, &AFlipbook::_frameRate,
                &AFlipbook::_pingPong>();
}

void MoodClip::Describe(Engine::TypeBuilder<MoodClip>& type) {
    type.Base<AFlipbook>();
    type.Field<&MoodClip::Mood>();
}

void TransitionClip::Describe(Engine::TypeBuilder<TransitionClip>& type) {
    type.Base<AFlipbook>();
    type.Fields<&TransitionClip::From, &TransitionClip::To>();
}

void ReactionClip::Describe(Engine::TypeBuilder<ReactionClip>& type) {
    using Self = ReactionClip;
    type.Base<AFlipbook>();
    type.Fields<&Self::Trigger, &Self::AnyMood, &Self::ForMood, &Self::Chance, &Self::Cooldown, &Self::Priority>();
}

void AvatarClipSet::Describe(Engine::TypeBuilder<AvatarClipSet>& type) {
    type.Fields<&AvatarClipSet::_clips, &AvatarClipSet::_transitions, &AvatarClipSet::_reactions>();
}

}  // namespace Entities::Level
