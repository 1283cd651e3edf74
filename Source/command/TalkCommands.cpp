/*
 * Serves the scenes where the player walks among people: scripts place call objects, look up
 * locations, and tie scripts to people or to ranges of x. The ties are kept in the shared mob
 * state and talk areas as a script name with a marker.
 */
#include "adv/scene/CallObject.h"
#include "command/FieldCommands.h"
#include "engine/platform/file/Paths.h"
#include "engine/script/CommandTable.h"
#include "fieldmap/talk/MobTalk.h"
#include "state/DataTables.h"

namespace
{

void CreateFieldCallObject(int number, std::string file, int runMarker, int startMarker, int releaseMarker,
                           CallParameters parameters)
{
    CreateCallObject(number, file, runMarker, startMarker, releaseMarker, parameters);
}

// Column picks x or y at compile time. A number without a row answers 0, the same as a real 0.
template <std::int32_t LocationRow::*Column>
int GetLocationValue(int number)
{
    const LocationRow* row = g_gameTables.locations.Find(number);
    return row ? row->*Column : 0;
}

// No name is the script that says so, which need not be the main one.
std::string GetTalkScript(const CScript& caller, const std::string& script)
{
    // The caller's own name is stored without its extension.
    return script.empty() ? ReplaceExtension(caller.m_strName, "") : script;
}

void SetMobTalkScript(CScript& caller, int mobId, std::string script, int marker)
{
    // The name is settled now, while the caller is at hand, because the entry keeps no link to it.
    GetFieldMobState().AddTalk(mobId, GetTalkScript(caller, script), marker);
}

void SetRangeEntry(CScript& caller, int number, int x1, int x2, std::string script, int marker)
{
    // An empty name is resolved as in SetMobTalkScript, so both kinds of talk follow one rule.
    GetFieldTalkAreas().Add(number, x1, x2, GetTalkScript(caller, script), marker);
}

} // namespace

void AddTalkCommands()
{
    AddCommands({
        {749, GetLocationValue<&LocationRow::x>},
        {750, GetLocationValue<&LocationRow::y>},
        {751, +[](int mobId, int kind) { GetFieldMobState().SetMobState(mobId, kind); }},
        {752, +[](int mobId, int kind) { GetFieldMobState().SetIconState(mobId, kind); }},
        {753, +[] { GetFieldMobState().HideAllIcons(); }},
        {754, CreateFieldCallObject},
        {755, SetMobTalkScript},
        {756, SetRangeEntry},
        {757, +[](int number) { GetFieldTalkAreas().Remove(number); }},
        {758, +[] { GetFieldTalkAreas().Clear(); }},
    });
}
