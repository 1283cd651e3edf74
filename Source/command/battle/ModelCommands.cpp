/*
 * Changes the dressed-up models that the costume manager has on show: their unit file, items,
 * parts, face and motion. A command first looks its number up with Find, which reports a miss
 * under that command's own name, and then works on the model. Loading a unit file and playing a
 * motion file also reach the battle unit of the same number, if there is one. The weapon query
 * alone needs no model and reads the party's equipment instead.
 */
#include "command/battle/BattleCommands.h"

#include "battle/script/ScriptManager.h"
#include "battle/script/ScriptMeka.h"
#include "battle/script/ScriptedActs.h"
#include "battle/unit/Meka.h"
#include "command/battle/CommandTargets.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpParts.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/Pack.h"
#include "engine/script/CommandList.h"
#include "engine/script/CommandTable.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemStorage.h"
#include "state/DataTables.h"

namespace
{

using Model = CDressUpUnit;

// In the number of a pattern group: one of the default part's.
constexpr int kDefaultGroup = 0x1000;

// The report names the command that has asked.
template <int Command>
Model* Find(int number)
{
    // Null has two causes: an unknown number, which is traced, and a model of another class, which
    // fails the cast silently. The pointer carries no ownership, so it is meant for use within the
    // command.
    const std::shared_ptr<CostumeUnit> shown = GetCostumeManager().FindUnit(number);
    if (!shown)
        Trace("[%s] %d番のキャラは存在しません", std::string(FindCommandInfo(Command)->name).c_str(), number);
    return shown ? dynamic_cast<Model*>(shown->model) : nullptr;
}

// The script's unit of the same number, while it is on the field.
CMeka* FindBattleUnit(int number)
{
    // No script manager, no entry of that number and an entry without a unit all give null, and
    // the callers then skip the battle side.
    const CScriptManager* const scripts = GetScriptManager();
    const CScriptMeka* const unit = scripts ? scripts->m_units.Find(number) : nullptr;
    return unit ? unit->GetUnit() : nullptr;
}

// What the model answers is not for the script.
template <auto Operation, class Argument = int>
void Change(Model& model, Argument argument)
{
    (model.*Operation)(argument);
}

template <int Command>
void Load(int number, std::string unitFile)
{
    Model* const model = Find<Command>(number);
    if (!model)
        return;
    // The costume has to follow the load, because ApplyHeroineCostume recognises a heroine by the
    // model's file name and leaves other models as they are.
    model->Load(g_contentPack.get(), unitFile);
    GetCostumeManager().ApplyHeroineCostume(*model);
    if (CMeka* const unit = FindBattleUnit(number))
        unit->ApplyDefaultBodyScale();
}

void SetItemDefault(Model& model)
{
    model.Reload();
}

int GetWeaponItem(int heroine)
{
    // The range test guards the array access below. The same -1 answers for a weapon whose row is
    // not in the table.
    if (!IsHeroine(heroine))
        return -1;
    const WeaponItem& weapon = GetItemStorage().FindWeapon(CBattleCommon::g_battleStatus.heroines[heroine].weapon);
    const WeaponRow* const row = g_gameTables.weapons.Find(weapon.row);
    return row ? row->dressUpItem : -1;
}

// Until the motion's next key, unless it is `forced`.
void SetFacePart(Model& model, int kind, int group, bool isForced)
{
    if (isForced)
    {
        model.SetPatternOfKind(kind, group);
        return;
    }
    const std::uint16_t column = GetModelTypeManager().FindPart(model.GetModelType(), kind);
    const int variants = GetModelTypeManager().GetPartId(model.GetModelType(), column);
    // The kDefaultGroup bit selects the base and the remaining bits count in steps of `variants`.
    // With 3 variants, group 2 gives pattern group 6, and group 0x1002 gives kDefaultPatterns + 6.
    const int base = group & kDefaultGroup ? CDressUpParts::kDefaultPatterns : 0;
    if (CDressUpParts* const part = model.GetPart(column))
        part->SetPatternGroup(base + variants * (group & ~kDefaultGroup));
}

void SetFace(Model& model, int eyes, int mouth, int lashes, bool isForced)
{
    SetFacePart(model, PartKind::Eyes, eyes, isForced);
    SetFacePart(model, PartKind::Mouth, mouth, isForced);
    SetFacePart(model, PartKind::Lashes, lashes, isForced);
}

void SetMotion(Model& model, int motion, bool loops)
{
    model.ChangeMotion(motion, loops);
}

template <int Command>
void SetMotionFrame(int number, int group, int motion, bool loops)
{
    // The battle unit follows only after SetMotionFile has succeeded on the model, so the two do
    // not drift apart on a failed load. A looping motion is passed on as -1, any other as 1.
    Model* const model = Find<Command>(number);
    if (!model || !SetMotionFile(*model, group, motion, loops))
        return;
    if (CMeka* const unit = FindBattleUnit(number))
        PlayModelMotion(*unit, loops ? -1 : 1, 0, 0);
}

} // namespace

void AddModelCommands()
{
    // The number inside Find, Load or SetMotionFrame has to equal the key beside it, since the
    // trace looks up the command's name by it.
    AddCommands({
        {813, Load<813>},
        {814, On<Find<814>, Change<&Model::AddItem>>},
        {815, On<Find<815>, Change<&Model::RemoveItem>>},
        {816, On<Find<816>, Change<&Model::RemoveSlotItem>>},
        {817, On<Find<817>, Change<&Model::AddPartByName, std::string>>},
        {818, On<Find<818>, Change<&Model::RemovePartsByColumn>>},
        {819, On<Find<819>, SetItemDefault>},
        {820, GetWeaponItem},
        {821, On<Find<821>, SetFace>},
        {822, On<Find<822>, SetMotion>},
        {823, SetMotionFrame<823>},
        {824, On<Find<824>, Change<&Model::SetMotionTime>>},
    });
}
