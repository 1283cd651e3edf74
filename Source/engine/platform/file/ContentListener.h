#pragma once

#include <string>

// Hears of each entry of the archives that is opened, on the thread that opens it.
inline void (*g_contentListener)(const std::string& name) = nullptr;
