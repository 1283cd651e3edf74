#pragma once

#include "sampledata/master/MasterSources.h"

#include <functional>

class CEventObject;
class ToolFields;

namespace sampledata
{

// Goes through the field list of some record: [&](ToolFields& f) { status.Fields(f); }
using FieldList = std::function<void(ToolFields&)>;

// Sets a field of any record by a word of a source; docs/moves.md has all forms.
//
//     LABEL=VALUE    a part of the label will do where it fits no other; LABEL#2 is the second of that label,
//                    LABEL[3] an element; further numbers go into the fields that follow
//     SLOT=VALUE     the main value of a sub-event, `on` or `none`
//     SLOT/WORD      any of this for a sub-event
//     if=TERM        one more condition of a term list; do=TERM is its action, join=or its mode
void SetField(const SpriteLine& line, std::string_view word, const FieldList& fields, const MasterNames& names);

// The same for an event, which also takes its main value without a label.
void SetEventField(const SpriteLine& line, std::string_view word, CEventObject& event, const MasterNames& names);

} // namespace sampledata
