#pragma once

// The source files in this folder contain the C++ examples of the docs, each within the code that it needs. If an example no longer fits the game's
// code, the compiler reports its page and line.
//
//     #define sound_1
//     #include "examples.inc"     // the first example of docs/sound.md

// Accepts any value, so that listeners in examples needn't name the type of their argument.
struct Any {
    template <class T>
    Any(T&&) {}
};
