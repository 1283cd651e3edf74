/*
 * Reads and writes a unit in two forms, as a unit file and as a record in a saved game. Both start
 * with a version word and the same body, which ReadBody and WriteBody handle; the saved game adds
 * the file name and the running state. Fields have no tags, so each reader must take them in
 * exactly the order and width in which its writer puts them. Writing uses the latest version,
 * while reading skips what an older one lacks. The body stores item ids and part names, and the
 * parts are built anew from them.
 */
#include "dressup/model/DressUpUnit.h"

#include "dressup/model/DressUpItem.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpParts.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/File.h"

#include <algorithm>
#include <ranges>

namespace
{

// Each version is named for what it brought.
enum Version : std::uint16_t
{
    First = 0x100,
    WithNamedParts = 0x101,
    WithCorrections = 0x102,
    WithShapes = 0x103,
    WithCorrectionKeys = 0x104,
    WithHiddenWeapon = 0x105,
    Latest = WithHiddenWeapon,
};

bool IsKnown(std::uint16_t version)
{
    return version >= First && version <= Latest;
}

// A count of one byte, and no more entries than it can tell.
template <class List, class Write>
void WriteShortList(CFile& file, const List& list, const Write& write)
{
    // The count is capped together with the entries, so the reader stays in step: of 300 entries,
    // 255 is written and the first 255 follow.
    const auto count = static_cast<std::uint8_t>(std::min<std::size_t>(list.size(), 255));
    file.WriteByte(count);
    for (const auto& entry : list | std::views::take(count))
        write(entry);
}

// The record has room for one shape: the last.
void WriteShapeSet(CFile& file, const collision::CShapeList& shapes)
{
    collision::CShapeList last;
    last.SetId(shapes.GetId());
    // A clone goes into the temporary list, so the unit keeps its own shape. An empty set is saved
    // too, with its id, because the reader expects two sets in every body.
    if (!shapes.IsEmpty())
        last.Add(shapes.GetShapes().back()->Clone());
    last.Save(file);
}

} // namespace

bool CDressUpUnit::Load(const CPack* pack, const std::string& name)
{
    CFile file;
    if (name.empty())
        return false;
    if (!file.OpenFromPack(pack, name))
    {
        Trace("the unit file %s is missing", name.c_str());
        return false;
    }

    // Reload passes m_fileName itself by reference, so the name has to be copied before Reset
    // touches the members.
    std::string ownName = name; // may be the member
    std::shared_ptr<CDressUpMotion> motion = m_spMotion;
    const double time = m_motionTime;
    const int layer = m_nLayer;
    Reset();
    // Put back directly and not through SetMotion, so that the motion goes on from its present
    // time and does not start again.
    m_spMotion = std::move(motion);
    m_motionTime = time;
    m_nLayer = layer;
    m_lpPack = pack;
    m_fileName = std::move(ownName);

    const std::uint16_t version = file.ReadWord();
    return IsKnown(version) && ReadBody(file, version);
}

bool CDressUpUnit::Reload()
{
    return Load(m_lpPack, m_fileName);
}

void CDressUpUnit::CopyFrom(const CDressUpUnit& other)
{
    // The other unit must not be this one, since it is read only after this Reset.
    Reset();
    m_lpPack = other.m_lpPack;
    m_fileName = other.m_fileName;
    m_bodyScale = other.m_bodyScale;
    m_scale = other.m_scale;
    m_altParts = other.m_altParts;
    // m_slots points into the items that a unit owns, so it cannot be copied. Each item is
    // duplicated and put on again, which keeps the two units from sharing parts.
    for (const auto& item : other.m_items)
        Wear(item->Duplicate());
    for (const PartPointer& part : other.m_namedParts)
        AddNamedPart(part->Duplicate());
    m_motionNames = other.m_motionNames;
    m_offsetTable = other.m_offsetTable;
    m_shapes13 = other.m_shapes13;
    m_shapes10 = other.m_shapes10;
    if (other.m_spMotion)
        SetMotion(std::make_shared<CDressUpMotion>(*other.m_spMotion), true);
    Update(1);
}

bool CDressUpUnit::ReadBody(CFile& file, std::uint16_t version)
{
    m_bodyScale = file.ReadDouble();
    m_scale = file.ReadDouble();
    m_altParts = file.ReadBool();

    bool isWhole = true;
    // &= evaluates its right side even after a failure, so the remaining entries are still read
    // and the file position stays right.
    for (int count = file.ReadByte(); count > 0; --count)
        isWhole &= AddItem(file.ReadInt());
    for (int count = version >= WithNamedParts ? file.ReadByte() : 0; count > 0; --count)
        isWhole &= AddPartByName(file.GetString());

    m_motionNames.resize(file.ReadWord());
    for (std::string& name : m_motionNames)
        name = file.GetString();
    if (version >= WithCorrections)
        ReadOffsetTable(file, version);
    if (version >= WithShapes)
    {
        m_shapes13.Load(file);
        m_shapes10.Load(file);
    }
    // Comes after the motion names and corrections, because a unit without a motion starts number
    // 0 of its list here.
    Update(1);
    return isWhole;
}

void CDressUpUnit::ReadOffsetTable(CFile& file, std::uint16_t version)
{
    for (int columns = file.ReadWord(); columns > 0 && !file.IsAtEnd(); --columns)
    {
        ColumnCorrections& corrections = m_offsetTable[file.ReadWord()];
        const int count = file.ReadByte();
        for (std::uint16_t i = 0; i < count; ++i)
        {
            // Before 0x104 the entries have no keys and their place is the variant: the third one
            // belongs to variant 2, unmirrored.
            const std::uint16_t variant = version >= WithCorrectionKeys ? file.ReadWord() : i;
            const std::uint8_t flips = version >= WithCorrectionKeys ? file.ReadByte() : 0;
            PartCorrection& correction = corrections[{variant, flips}];
            for (int* value : {&correction.dx, &correction.dy, &correction.scaleX, &correction.scaleY})
                *value = file.ReadInt();
        }
    }
}

bool CDressUpUnit::LoadFromFile(const CPack* pack, CFile& file)
{
    Reset();
    m_lpPack = pack;
    const std::uint16_t version = file.ReadWord();
    const bool hasBody = IsKnown(version) && ReadBody(file, version);
    m_fileName = file.GetString();
    // A body with a missing item or part also counts as failed, and the unit file is then loaded
    // in its place. If that is missing too, what the record gave stays. The state has to follow,
    // since loading resets the unit.
    const bool isLoaded = hasBody || Reload();
    ReadState(file, version);
    return isLoaded;
}

void CDressUpUnit::ReadState(CFile& file, std::uint16_t version)
{
    if (file.ReadBool())
    {
        // Update may have started a motion already while the body was read; that object is then
        // loaded over.
        if (!m_spMotion)
            m_spMotion = std::make_shared<CDressUpMotion>();
        m_spMotion->Load(m_lpPack, file.GetString());
        m_motionTime = std::min(1.0, file.ReadDouble());
        m_spMotion->BindToUnit(*this);
    }
    // Records before 0x103 keep a single shape set, here and not in the body, and it serves for
    // both.
    if (version < WithShapes)
    {
        m_shapes13.Load(file);
        StoreChannel10Shapes(m_shapes13);
    }
    ReadPatternOverrides(file);
    m_blinkTimer = file.ReadDouble();
    SetFacing(file.ReadBool());
    // Older records have no such flag; reading one would shift every field after it.
    if (version == WithHiddenWeapon)
        SetVisible(!file.ReadBool());
    m_loop = file.ReadBool();
    // Setting the time also holds it, so the saved m_timeHeld can only be read afterwards.
    SetMotionTime(m_motionTime);
    m_timeHeld = file.ReadBool();
}

void CDressUpUnit::ReadPatternOverrides(CFile& file)
{
    m_patternOverrides.clear();
    // One entry takes 2 + 4 = 6 bytes, a column and its group, as WritePatternOverrides writes
    // them.
    for (std::uint32_t count = file.ReadCount(sizeof(std::uint16_t) + sizeof(std::int32_t)); count > 0; --count)
    {
        const std::uint16_t column = file.ReadWord();
        m_patternOverrides[column] = file.ReadInt();
    }
}

bool CDressUpUnit::SaveToFile(CFile& file) const
{
    file.WriteWord(Latest);
    WriteBody(file);
    file.WriteString(m_fileName);
    file.WriteBool(m_spMotion != nullptr);
    if (m_spMotion)
    {
        file.WriteString(m_spMotion->GetFileName());
        file.WriteDouble(m_motionTime);
    }
    WritePatternOverrides(file);
    file.WriteDouble(m_blinkTimer);
    // The order of the flags is that of ReadState.
    for (const bool flag : {m_facing, m_hideSlotItems, m_loop, m_timeHeld})
        file.WriteBool(flag);
    return true;
}

void CDressUpUnit::WriteBody(CFile& file) const
{
    file.WriteDouble(m_bodyScale);
    file.WriteDouble(m_scale);
    file.WriteBool(m_altParts);
    WriteShortList(file, m_items, [&](const auto& item) { file.WriteInt(item->GetId()); });
    WriteShortList(file, m_namedParts, [&](const auto& part) { file.WriteString(part->GetFileName()); });

    file.WriteWord(static_cast<std::uint16_t>(m_motionNames.size()));
    for (const std::string& name : m_motionNames)
        file.WriteString(name);

    file.WriteWord(static_cast<std::uint16_t>(m_offsetTable.size()));
    for (const auto& [column, corrections] : m_offsetTable)
    {
        file.WriteWord(column);
        // Written with the full key of variant and mirroring, the form that is read from 0x104 on.
        WriteShortList(file, corrections, [&](const auto& entry) {
            const auto& [key, correction] = entry;
            file.WriteWord(key.first);
            file.WriteByte(key.second);
            for (const int value : {correction.dx, correction.dy, correction.scaleX, correction.scaleY})
                file.WriteInt(value);
        });
    }
    WriteShapeSet(file, m_shapes13);
    WriteShapeSet(file, m_shapes10);
}

void CDressUpUnit::WritePatternOverrides(CFile& file) const
{
    file.WriteInt(static_cast<int>(m_patternOverrides.size()));
    for (const auto& [column, group] : m_patternOverrides)
    {
        file.WriteWord(column);
        file.WriteInt(group);
    }
}
