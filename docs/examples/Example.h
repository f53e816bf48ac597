#pragma once

// The C++ examples of the docs, each where it could stand, so that the compiler tells of one that has grown old. It names the page and the line.
//
//     #define sound_1
//     #include "examples.inc"     // the first example of docs/sound.md

// What listeners in examples are told, whatever it is.
struct Any {
    template <class T>
    Any(T&&) {}
};
