#pragma once

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <functional>

#include "engine/math/Random.h"
#include "framework/saving/SavingManager.h"

namespace Orvo::Saving {

// Kills a game repeatedly at random moments and continues it from its save. `play` starts the game and reports the player's progress after
// each step, or -1 if something was lost or doubled. After a restart, the progress must be at least that of the previous start.
class KilledGame {
public:
    using Report = std::function<void(int state)>;

    // If reportsSaved is true, `play` only reports progress that was saved. Then the next start must have all of it.
    static void PlayAndKill(int times, const std::function<void(const Report&)>& play, bool reportsSaved = false) {
        int known = 0;
        for (int i = 0; i < times && !testing::Test::HasFailure(); ++i) {
            SavingManager::WritesInBackground = i % 2 == 1;
            auto [first, last] = PlayOnce(play);
            EXPECT_GE(first, known) << "after kill " << i;
            known = reportsSaved ? last : first;
        }
        SavingManager::WritesInBackground = false;
        EXPECT_GT(known, times / 4) << "The game must get on";
    }

private:
    // Returns the first and the last progress that the game has reported.
    static std::pair<int, int> PlayOnce(const std::function<void(const Report&)>& play) {
        int ends[2];
        if (pipe(ends) != 0) throw std::runtime_error("There is no pipe");
        pid_t game = fork();
        if (game == 0) {
            play([&](int state) {
                std::ignore = write(ends[1], &state, sizeof state);
                if (state < 0) _exit(0);
            });
            _exit(0);
        }
        close(ends[1]);
        int first = -1, state = 0;
        auto isTold = [&] { return read(ends[0], &state, sizeof state) == sizeof state; };
        if (isTold()) first = state;
        for (int steps = Engine::Random::Range(0, 4); steps > 0 && isTold(); --steps) EXPECT_GE(state, first);
        usleep(Engine::Random::Range(0, 3000));
        kill(game, SIGKILL);
        waitpid(game, nullptr, 0);
        while (isTold()) EXPECT_GE(state, first);
        close(ends[0]);
        return {first, state};
    }
};

}  // namespace Orvo::Saving
