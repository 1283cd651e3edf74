#pragma once

#include <memory>
#include <string>

class CDressUpUnit;

// The models of what moves fire. A unit file is read for its first shot, and kept until battle play ends: every shot
// gets a copy. An empty model when the file is missing. Main thread only.
std::shared_ptr<CDressUpUnit> MakeFiredModel(const std::string& unitFile);
void ForgetFiredModels();
