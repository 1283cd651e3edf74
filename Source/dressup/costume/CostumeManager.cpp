/*
 * Keeps a register of the costume models on show and dresses them from the heroines' equipment in
 * the battle status. Models are held by number in two maps, one for the players' team and one for
 * the others. A change of weapon is written to the status first, and then each registered model of
 * that heroine is reloaded and dressed again from it. The register does not own the models, so a
 * model has to be unregistered before it is destroyed.
 */
#include "dressup/costume/CostumeManager.h"

#include "engine/platform/file/Pack.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "state/ControllerState.h"

#include <algorithm>

namespace
{

// The position is the heroine's number, which ApplyHeroineCostume reads back from a file name, so
// the order has to follow the heroine numbering.
const std::string kUnitFiles[kHeroineCount] = {
    "001_SORIHA.unt", "002_MIRUSE.unt", "002_TAVINA.unt", "002_YOMELI.unt",
    "002_KASERI.unt", "002_RINOHA.unt", "002_URO.unt",
};

// An add-on is there when the content brings its entry: a weapon each, then the accessories.
const char* const kAddOnEntries[] = {
    "AddOnWeapon0.dat", "AddOnWeapon1.dat", "AddOnWeapon2.dat", "AddOnWeapon3.dat", "AddOnWeapon4.dat",
    "AddOnWeapon5.dat", "AddOnWeapon6.dat", "AddOnWeapon7.dat", "AddOnWeapon8.dat", "AddOnAccessory.dat",
};

void PutOnWeapon(CostumeModel& model, const WeaponItem& weapon)
{
    // A weapon with id 0 counts as none. Then, or when its row has no data, the model goes without
    // a weapon.
    const WeaponRow* row = weapon.id != 0 ? GetWeaponData(weapon.row) : nullptr;
    if (row)
        model.AddItem(row->dressUpItem);
}

} // namespace

CCostumeManager& GetCostumeManager()
{
    static CCostumeManager manager;
    return manager;
}

std::shared_ptr<CostumeUnit> CCostumeManager::RegisterUnit(int number, CostumeModel& model, int heroine,
                                                           bool isPlayersTeam)
{
    // Leaving both maps first means that a model is registered once at most, even if it changes
    // number or team. Another model under the same number in the same map is replaced, though its
    // CostumeUnit lives on for whoever still shares it.
    UnregisterUnit(model);
    auto unit = std::make_shared<CostumeUnit>();
    unit->model = &model;
    unit->heroine = heroine;
    (isPlayersTeam ? m_players : m_others)[number] = unit;
    return unit;
}

void CCostumeManager::UnregisterUnit(const CostumeModel& model)
{
    // Entries are matched by the model's address, so the caller need not know the number or the
    // team.
    const auto shows = [&model](const auto& entry) { return entry.second->model == &model; };
    std::erase_if(m_players, shows);
    std::erase_if(m_others, shows);
}

std::shared_ptr<CostumeUnit> CCostumeManager::FindUnit(int number) const
{
    // The players' map is searched first, so a number present in both gives the players' unit.
    for (const Registry* registry : {&m_players, &m_others})
    {
        if (const auto unit = registry->find(number); unit != registry->end())
            return unit->second;
    }
    return nullptr;
}

int CCostumeManager::GetUnitHeroine(const CostumeModel& model) const
{
    for (const Registry* registry : {&m_players, &m_others})
    {
        for (const auto& [number, unit] : *registry)
        {
            if (unit->model == &model)
                return unit->heroine;
        }
    }
    return -1;
}

const std::string& CCostumeManager::GetHeroineUnitFile(int heroine)
{
    // The function returns a reference, so the answer for a number out of range has to outlive the
    // call.
    static const std::string none;
    return IsHeroine(heroine) ? kUnitFiles[heroine] : none;
}

void CCostumeManager::ApplyHeroineCostume(CostumeModel& model) const
{
    // The index of the matching file is the heroine: 002_TAVINA.unt gives 2. A model with any
    // other file name keeps its look.
    const auto file = std::ranges::find(kUnitFiles, model.GetFileName());
    if (file != std::end(kUnitFiles))
        ApplyCostume(model, static_cast<int>(file - kUnitFiles));
}

void CCostumeManager::ApplyCostume(CostumeModel& model, int heroine) const
{
    if (!IsHeroine(heroine))
        return;
    const ITEMSTORAGE& storage = GetItemStorage();
    const HeroineStatus& status = CBattleCommon::g_battleStatus.heroines[heroine];
    // The whole outfit is put on each time, not the difference, so the model is reloaded before
    // the first item. The weapon comes next and then the costumes in the order of the status.
    LoadHeroineUnit(model);
    PutOnWeapon(model, storage.FindWeapon(status.weapon));
    for (const int id : status.costumes)
    {
        // An item with id 0 stands for no costume, and its place is skipped.
        if (const CostumeItem& costume = storage.FindCostume(id); costume.id != 0)
            ApplyCostumeSet(model, costume.row);
    }
}

void CCostumeManager::LoadHeroineUnit(CostumeModel& model) const
{
    model.Reload();
}

void CCostumeManager::ApplyCostumeSet(CostumeModel& model, int row) const
{
    if (const CostumeRow* costume = g_gameTables.costumes.Find(row))
        model.AddItem(costume->dressUpItem);
}

void CCostumeManager::RefreshHeroineUnits(int heroine) const
{
    for (const Registry* registry : {&m_players, &m_others})
    {
        for (const auto& [number, unit] : *registry)
        {
            if (unit->heroine == heroine)
                ApplyCostume(*unit->model, heroine);
        }
    }
}

bool CCostumeManager::SetHeroineWeapon(int heroine, int itemId)
{
    if (!IsHeroine(heroine))
        return false;
    HeroineStatus& status = CBattleCommon::g_battleStatus.heroines[heroine];
    status.weapon = itemId;
    GetItemStorage().ClearNewFlag(itemId);
    // In Diravi mode, costumes that are not available to the heroine are replaced by -1. This has
    // to happen before the refresh below, which dresses the models from this same list.
    if (g_gameMode == GameMode::Diravi)
    {
        for (std::int32_t& costume : status.costumes)
        {
            if (!IsCostumeAvailable(GetItemStorage().FindCostume(costume).row, heroine))
                costume = -1;
        }
    }
    RefreshHeroineUnits(heroine);
    return true;
}

void CCostumeManager::CheckBonusPacks() const
{
    // The bits are rebuilt from zero, so an entry that is gone loses its bit. Bit n stands for
    // entry n: with just AddOnWeapon0.dat and AddOnAccessory.dat present, the result is 1 + 512 =
    // 513.
    g_addOnBits = 0;
    for (int bit = 0; bit < static_cast<int>(std::size(kAddOnEntries)); ++bit)
    {
        if (g_contentPack && g_contentPack->Exists(kAddOnEntries[bit]))
            g_addOnBits |= 1 << bit;
    }
}

Point GetFieldUnitScreenPos(int number)
{
    const std::shared_ptr<CostumeUnit> unit = GetCostumeManager().FindUnit(number);
    // The point lies one unit height above the position: y 300 with height 120 gives 180. An
    // unknown or inactive unit gives a default Point.
    return unit && unit->isActive ? Point{unit->position.x, unit->position.y - unit->height} : Point{};
}
