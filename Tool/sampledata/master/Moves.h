#pragma once

#include "sampledata/master/MasterSources.h"

#include <span>

struct CWaza;

namespace sampledata
{

// Makes g_wazaGroupManager, with all groups loaded, from Moves/Groups.lst and every Moves/*.txt. Groups get their
// header names, moves GROUP.HEADER. Needs the term table and the names of sprites, motions and sounds.
void ReadMoves(const Sources& sources, MasterNames& names);

// One move from the lines below its `move` line.
CWaza ReadMove(std::span<const SpriteLine> lines, const MasterNames& names);
CWaza ReadMove(const std::string& text, const MasterNames& names = {});

} // namespace sampledata
