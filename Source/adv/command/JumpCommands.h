#pragma once

#include "engine/script/Decode.h"

#include <string>

// The main script goes on at a marker of that file, until that returns.
void CallScript(std::string file, int marker, CallParameters values);
