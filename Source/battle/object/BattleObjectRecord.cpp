// A battle object in a saved game.
#include "battle/object/AimTarget.h"
#include "battle/object/BattleObject.h"
#include "battle/object/ObjAlgorithm.h"
#include "battle/object/Phase.h"
#include "engine/platform/file/File.h"

namespace
{

// A command and two empty lists.
constexpr std::uint32_t kSmallestAlgorithm = 12;

// The type of a field picks the overload, and with it the form in the record. Changing the type of
// a field in WalkFields therefore changes the format of the save.
struct Writer
{
    CFile& file;

    void operator()(int value) const { file.WriteInt(value); }
    void operator()(std::uint32_t value) const { file.WriteDword(value); }
    void operator()(float value) const { file.WriteFloat(value); }
    void operator()(bool value) const { file.WriteBool(value); }
    void WideBool(bool value) const { file.WriteInt(value); }
};

// The mirror of Writer: each overload has to read what the one for the same type wrote.
struct Reader
{
    CFile& file;

    void operator()(int& value) const { value = file.ReadInt(); }
    void operator()(std::uint32_t& value) const { value = file.ReadDword(); }
    void operator()(float& value) const { value = file.ReadFloat(); }
    void operator()(bool& value) const { value = file.ReadBool(); }
    void WideBool(bool& value) const { value = file.ReadInt() != 0; }
};

// The plain fields, in the order of the record.
void WalkFields(auto& object, const auto& field)
{
    // A fold over the comma operator runs from left to right, which keeps the fields in the order
    // they are listed.
    const auto fields = [&](auto&... values) { (field(values), ...); };
    const auto list = [&](auto& values) {
        for (auto& value : values)
            field(value);
    };
    auto& look = object.m_look;
    auto& model = object.m_model;

    fields(object.m_nX, object.m_nY, object.m_nZ, object.m_nDrawMode, object.m_nAlpha, object.m_nId);
    fields(object.m_combat.hp, object.m_combat.maxHp, object.m_combat.recoverableHp);
    for (auto* move : {&object.m_move.running, &object.m_move.parents})
        fields(move->group, move->move, move->entry, move->block);
    fields(look.spriteGroup, look.anime, look.frame, look.bodyScale.x, look.bodyScale.y, object.m_facing.sprite.angle);
    field.WideBool(look.isVisible);
    // No count is written for these lists, so their lengths are part of the format.
    list(object.m_contact.rules);
    list(object.m_vectors.rates);
    fields(object.m_combat.protection);
    fields(look.quake.amplitude, look.quake.duration, look.quake.mode, look.quake.period, look.quake.angle);
    fields(model.motionGroup, model.motionNumber, model.poseKey, model.time, model.previousTime, model.hasRestarted);
    fields(model.offset.x, model.offset.y, object.m_facing.rotation, object.m_nFlags);
}

} // namespace

void CBattleObject::Save(CFile& file) const
{
    WalkFields(*this, Writer{file});
    for (const auto& aim : m_aims)
        aim->Save(file);
    // The count goes first, because Load needs it to know how many algorithms to add before it
    // comes to the phase.
    file.WriteInt(static_cast<int>(m_algorithms.size()));
    for (const auto& algorithm : m_algorithms)
        algorithm->Save(file);
    m_phase->Save(file);
}

void CBattleObject::Load(CFile& file)
{
    WalkFields(*this, Reader{file});
    // The direction that it turns to is not in the record.
    m_facing.sprite.base = m_facing.sprite.angle = WrapAngle(m_facing.sprite.angle);
    // Only a quake that has both a duration and a period is started again. It is passed from a
    // copy of the fields just read.
    if (const Quake quake = m_look.quake; quake.duration > 0 && quake.period > 0)
        SetQuake(quake.duration, quake.mode, quake.amplitude, quake.period, quake.angle);
    for (const auto& aim : m_aims)
        aim->Load(file);
    // The count is read with the smallest size of an entry, and the loop ends at the first failed
    // read.
    for (std::uint32_t left = file.ReadCount(kSmallestAlgorithm); left > 0 && !file.HasFailed(); --left)
        AddAlgorithm().Load(file);
    m_phase->Load(file);

    m_waza.reset();
    // Rebuilds what the record lacks from the whole pixels: the fixed-point position, the previous
    // place and the draw priority. It may also raise the object to its minimum height.
    SetPosition(m_nX, m_nY, m_nZ);
    // The group in `m_look` is already the loaded one, so SetSpriteGroup would return early and
    // keep the old sprite if this were not cleared.
    m_anime.reset();
    SetSpriteGroup(m_look.spriteGroup);
    if (!file.HasFailed())
        UpdateSpriteFrame();
}
