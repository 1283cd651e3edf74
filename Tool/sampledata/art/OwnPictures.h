#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

#include <set>
#include <string>

namespace sampledata
{

// What lies in Pictures/ itself, each under its name with ".png": PNG files as they are, SVG files in their own size.
// Nobody paints a picture that lies there.
void WriteOwnPictures(const Sources& sources, Content& content);

// Their entries.
std::set<std::string> ListOwnPictures(const Sources& sources);

} // namespace sampledata
