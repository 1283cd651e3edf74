#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"
#include "waza/file/TablePaths.h"

namespace sampledata
{

// The battle's master data: the tables of Groups/, the term table and moves of Moves/, and Units/. The sources fill the
// game's own records, and these save themselves. The binary files go into an archive; their text forms and the headers
// of identifiers lie beside the game, to be read by people.
void WriteMasterData(const Sources& sources, Content& content);

// One line of a header of identifiers; CP932.
struct Identifier
{
    int number = 0;
    std::string comment;
    std::string headerName;
};

// The header of a table, under the table's own path and prefix.
void AddIdentifiers(Content& content, const TablePaths& paths, const std::vector<Identifier>& identifiers);

} // namespace sampledata
