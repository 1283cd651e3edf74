// Commands with which a script loads files ahead of their use.

#include "adv/command/SceneCommands.h"

#include "adv/command/PreloadCommands.h"
#include "adv/scene/BufferObject.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

namespace
{

// Empties the record of the number and notes the kind in it; the caller adds the file name or the
// row. The square brackets create whatever is absent, so the first load also creates the branch
// for buffers.
CMapData& NewRecord(int buffer, BufferKind kind)
{
    CMapData& record = g_stateMap.m_mapChild[key::Buffers].m_mapChild[std::to_string(buffer)];
    // A number can be used again for another kind. Without this, a buffer once made from a file
    // and now from a row would keep its old file name beside the new number.
    record.Clear();
    record.m_mapInt[key::Type] = static_cast<int>(kind);
    return record;
}

template <BufferKind Kind>
void CreateFromFile(int buffer, std::string file)
{
    NewRecord(buffer, Kind).m_mapString[key::FileName] = file;
    // The record above is written in a replay too; only the loading itself is left out.
    if (!g_bStateReplay)
        MakeBuffer(buffer, Kind, file, 0, CBufferObject::kOnePattern);
}

template <BufferKind Kind>
void CreateFromRow(int buffer, int row)
{
    NewRecord(buffer, Kind).m_mapInt[key::Number] = row;
    if (!g_bStateReplay)
        MakeBuffer(buffer, Kind, {}, row, CBufferObject::kOnePattern);
}

void CreateBufferAnimeFile(int buffer, std::string file, int firstPattern, int lastPattern)
{
    NewRecord(buffer, BufferKind::Anime).m_mapString[key::FileName] = file;
    if (!g_bStateReplay)
        MakeBuffer(buffer, BufferKind::Anime, file, firstPattern, lastPattern);
}

// Below 0: all.
void DelBuffer(int buffer)
{
    // A number of -1 drops the whole branch, 3 only the record "3". FindChild keeps a deletion
    // from creating an empty branch.
    if (buffer < 0)
        g_stateMap.m_mapChild.erase(key::Buffers);
    else if (CMapData* const records = g_stateMap.FindChild(key::Buffers))
        records->m_mapChild.erase(std::to_string(buffer));
    if (!g_bStateReplay)
        ReleaseBuffer(buffer);
}

bool IsBufferValid(int buffer)
{
    // The records answer, not the loaded buffers, so a replay, which loads none, gets the same
    // result.
    const CMapData* const records = g_stateMap.FindChild(key::Buffers);
    return records && records->FindChild(std::to_string(buffer));
}

} // namespace

void AddBufferCommands()
{
    AddCommands({
        {44, CreateFromFile<BufferKind::Picture>, preload::Picture<0>},
        {45, CreateBufferAnimeFile, preload::SpritePattern},
        {46, CreateFromRow<BufferKind::Visual>, preload::VisualOf<0>},
        {47, CreateFromRow<BufferKind::Stand>, preload::StandBuffer},
        {48, CreateFromFile<BufferKind::Sound>, preload::Sound<0>},
        {49, DelBuffer},
        {50, IsBufferValid},
    });
}
