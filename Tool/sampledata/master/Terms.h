#pragma once

#include "sampledata/master/MasterSources.h"
#include "waza/term/Term.h"

namespace sampledata
{

// Makes g_termManager from Moves/Terms.lst.
void ReadTermTable(const Sources& sources);

// A term as one word, by the header names of that table: [!]ITEM.ITEM[(VALUES)][:OBJECT[.POINT]]...[:level], such
// as "Hp.PercentBelow(30):Target". Menus on the way to an item may be left out.
CTerm ReadTerm(const SpriteLine& line, std::string_view text, int startGroup, const MasterNames& names);

} // namespace sampledata
