/*
 * Moves the rows of the battle map table to and from tool files, and releases their assets.
 * Fields() names the fields of a row once for both directions; after it, SaveData() writes an
 * asset set gathered from the moves of the objects, while LoadData() reads the stored set into the
 * row.
 */
#include "waza/map/MapGroupManager.h"

#include "engine/platform/Trace.h"
#include "state/GlobalState.h"

namespace
{
const GlobalState kState([] { m_lpMapGroupManager.reset(); });
}

// The target keeps its own saveIndex; one made by the copy constructor has -1.
CMapGroup& CMapGroup::operator=(const CMapGroup& other)
{
    name = other.name;
    headerName = other.headerName;
    fileName = other.fileName;
    saveFlag = other.saveFlag;
    objects = other.objects;
    assets.Assign(other.assets);
    return *this;
}

bool CMapGroup::Fields(ToolFields& f)
{
    if (!f.RecordHeader(saveIndex))
        return false;
    f("マップ名", name);
    f("ヘッダ名", headerName);
    f("ファイル名", fileName);
    f("保存フラグ", saveFlag);
    const int count = f.Count("マップOBJ数", objects.size(), sizeof(MapObjectEntry));
    f.BeginSection();
    f.Items(objects, count, [&](MapObjectEntry& entry) {
        f("アニメリスト番号", entry.animeListNo);
        f("オブジェ技グループ番号", entry.wazaGroup);
        f("オブジェ技番号", entry.wazaNo);
        f("メッシュフラグ", entry.isMesh);
        f.NextLine();
    });
    f.EndSection();
    return true;
}

void CMapGroup::SaveData(CWazaToolFile& file)
{
    const CToolFileBlockWriter block(file, kTag);
    FieldWriter writer(file);
    if (!Fields(writer))
        return;
    CAnvelt needed;
    needed.InitWazaFlags();
    for (const MapObjectEntry& entry : objects)
        needed.AddWaza(entry.wazaGroup, entry.wazaNo);
    needed.SaveData(file);
}

void CMapGroup::LoadData(CWazaToolFile& file)
{
    const CToolFileBlockReader block(file);
    FieldReader reader(file);
    // The order matters: fields are read only from a block that is present, and assets only after
    // a row that is no filler.
    if (block.IsPresent() && Fields(reader))
        assets.LoadData(file);
}

int CMapGroup::FindObjectEntry(int animeListNo) const
{
    const auto found = std::ranges::find(objects, animeListNo, &MapObjectEntry::animeListNo);
    return found == objects.end() ? -1 : static_cast<int>(found - objects.begin());
}

void CMapGroupManager::ReleaseAssets(int map)
{
    CMapGroup* group = Get(map);
    // Without a group no bit is set, so the traces below do not reach its name.
    const unsigned failed = group ? group->assets.Release() : 0;
    if (failed & AssetKind::Sprite)
        TraceDetail("ロードより解放が多い：マップ(%d:%s)：スプライト素材", map, group->name.c_str());
    if (failed & AssetKind::Se)
        TraceDetail("ロードより解放が多い：マップ(%d:%s)：ＳＥ素材", map, group->name.c_str());
}
