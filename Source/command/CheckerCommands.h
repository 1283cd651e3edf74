#pragma once

// The checker mode: its result screen and what it has counted.
void AddCheckerCommands();
