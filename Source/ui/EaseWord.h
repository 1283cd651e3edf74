#pragma once

// The high half of an ease word: how a value runs. Without either it runs evenly.
inline constexpr int kEaseIn = 0x10000;  // slow first
inline constexpr int kEaseOut = 0x20000; // fast first
