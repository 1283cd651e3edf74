#pragma once

#include "engine/platform/file/Pack.h"
#include "sampledata/Content.h"

#include <map>

namespace sampledata
{

// A ".pac" archive: entry names in CP932 (63 bytes at most), every entry stored by one method.
Bytes MakeArchive(const std::map<std::string, Bytes>& entries, PackMethod method);

// The packed forms that archives use.
Bytes PackSlide(std::string_view bytes);
Bytes PackHuffman(std::string_view bytes);

} // namespace sampledata
