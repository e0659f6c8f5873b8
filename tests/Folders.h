#pragma once

// Where content lies. The build writes the names into one small source for each program, so that all others compile to the
// same in every checkout.

extern const char* const CONTENT;       // the program's own, below its folder of tests/
extern const char* const GAME_CONTENT;  // what the game ships
extern const char* const MADE_CONTENT;  // ... and what the tools have made of it
