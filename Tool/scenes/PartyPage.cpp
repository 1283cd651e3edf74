/*
 * Computes the sample heroines at a chosen level and draws them as a list of stats beside a graph
 * of their stamina. The constructor fills the game's global tables, then runs SetLevel through all
 * levels to record the curves, and ends on level 1. Later level changes go through SetLevel as
 * well, which rebuilds the global party and item storage; Draw only reads the result.
 */
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "sampledata/Sources.h"
#include "sampledata/formats/Table.h"
#include "scenes/Page.h"
#include "state/PersistentTables.h"

#include <algorithm>

namespace
{

constexpr std::uint32_t kBackground = 0xFF1B1F2A;
constexpr std::uint32_t kPlate = 0xFF2A3040;
constexpr std::uint32_t kLine = 0xFF3A4256;
constexpr std::uint32_t kText = 0xFFB9C0CF;

constexpr int kRowHeight = 78;
constexpr int kTop = 92;
constexpr Rect kGraph{800, 92, 1240, 632};
constexpr int kMaxStamina = 8000;

// Turns a text table of the sample into the game's binary form and lets the table read it from
// memory, as if from a file. The copy is declared before the file, so it outlives it.
template <class Row>
void Load(const sampledata::Sources& sources, const char* name, DataTable<Row>& table)
{
    const sampledata::Bytes bytes = sampledata::MakeTable<Row>(sources.Read(std::string("Tables/") + name + ".tsv"));
    std::vector<std::uint8_t> copy(bytes.begin(), bytes.end());
    CFile file(copy);
    table.Read(file);
}

// The sample game's heroines at any level, with the best weapon that they can carry: how they compare,
// and how they grow.
class PartyPage final : public scenes::Page
{
public:
    PartyPage()
    {
        const sampledata::Sources sources("Sample");
        Load(sources, "CharStatus", g_gameTables.charStatus);
        Load(sources, "Experience", g_gameTables.experience);
        Load(sources, "Weapon", g_gameTables.weapons);
        Load(sources, "SkillDetail", g_gameTables.skills);
        Load(sources, "VoiceCharacter", g_gameTables.voiceCharacters);
        Load(sources, "CharacterColor", g_gameTables.characterColors);
        g_persistentTables.Reset();
        // Every level is really set up, weapon included, so the curves agree with what the list
        // shows at that level.
        for (int level = 1; level <= BATTLESTATUS::kMaxLevel; ++level)
        {
            SetLevel(level);
            for (int heroine = 0; heroine < kHeroineCount; ++heroine)
                m_stamina[heroine][level - 1] = m_party.heroines[heroine].hp;
        }
        SetLevel(1);
    }

    void Update(const scenes::Input& input) override
    {
        const int step = input.IsDown(host::key::LeftShift) ? 10 : 1;
        // Both keys together cancel out to 0.
        const int change = input.IsPressed(host::key::Up) - input.IsPressed(host::key::Down);
        // Steps stop at the ends: from level 5, ten down gives 1.
        if (change != 0)
            SetLevel(std::clamp(m_level + change * step, 1, int{BATTLESTATUS::kMaxLevel}));
    }

    void Draw(scenes::Canvas& canvas) override
    {
        canvas.Clear(kBackground);
        const std::string level = "レベル " + std::to_string(m_level);
        canvas.Text(40, 28, level, 0xFFFFFFFF, 28);
        const int next = GetExpThreshold(m_level);
        const bool isLast = m_level == BATTLESTATUS::kMaxLevel;
        canvas.Text(230, 38, isLast ? "ここまで" : "経験値 " + std::to_string(next) + " で次へ", kText);
        canvas.Text(800, 38, "体力の育ち", kText);
        for (int place = 0; place < kHeroineCount; ++place)
            DrawHeroine(canvas, HeroineOrderA(place), kTop + place * kRowHeight);
        DrawGraph(canvas);
        canvas.Text(40, 656, "上下キーでレベル、左Shiftで十ずつ", kText);
    }

private:
    // Starts from an empty storage and a fresh party each time, so that nothing is left over from
    // the level before. m_level has to be set first, since GiveBestWeapon reads it.
    void SetLevel(int level)
    {
        m_level = level;
        GetItemStorage().Clear();
        m_party.Initialize(false);
        for (int heroine = 0; heroine < kHeroineCount; ++heroine)
        {
            m_party.SetHeroineLevel(heroine, level, false);
            GiveBestWeapon(heroine);
        }
    }

    void GiveBestWeapon(int heroine)
    {
        int best = -1;
        for (int row = 0; const WeaponRow* weapon = g_gameTables.weapons.Find(row); ++row)
        {
            // A later match replaces an earlier one, so the best weapon is the last row that the
            // heroine may carry at this level. The order of the table decides, not a comparison of
            // strength.
            if (weapon->owner == heroine && weapon->drawing.weight > 0 && weapon->drawing.minLevel <= m_level)
                best = row;
        }
        const WeaponItem item = CreateWeaponItem(best, m_level, false);
        // The weapon goes into the storage because the heroine keeps only its id, and DrawHeroine
        // looks it up there. The stats are worked out again after the weapon is set.
        GetItemStorage().AddWeapon(item);
        m_party.heroines[heroine].weapon = item.id;
        m_party.RecalcHeroine(heroine);
    }

    static std::uint32_t GetColor(int heroine)
    {
        return 0xFF000000 | GetCharTextColorNo(CharNoFromHeroineIndex(heroine));
    }

    void DrawHeroine(scenes::Canvas& canvas, int heroine, int y) const
    {
        // One label for each stat, in the order of the Stat values; the loop below needs at least
        // Stat::Count of them.
        static const char* const names[] = {"体", "治", "腕", "鉱", "防", "回", "運"};
        const HeroineStatus& status = m_party.heroines[heroine];
        canvas.Fill({40, y, 760, y + kRowHeight - 6}, kPlate);
        canvas.Fill({40, y, 44, y + kRowHeight - 6}, GetColor(heroine));
        canvas.Text(56, y + 10, g_gameTables.charStatus.Find(heroine)->name, GetColor(heroine), 24);
        const WeaponItem& weapon = GetItemStorage().FindWeapon(status.weapon);
        canvas.Text(56, y + 46, g_gameTables.weapons.Find(weapon.row)->name, kText, 14);
        for (int stat = 0; stat < Stat::Count; ++stat)
        {
            const int x = 232 + stat * 75;
            const int value = status.stats[stat].GetValue();
            // Scaled to a bar of 64 pixels and cut off there. Stamina is measured against 8000,
            // the others against 100, so a stamina of 4000 and another stat of 50 both give 32.
            const int length = std::min(value * 64 / (stat == Stat::Stamina ? kMaxStamina : 100), 64);
            canvas.Text(x, y + 16, names[stat], kText, 14);
            canvas.Text(x + 18, y + 16, std::to_string(value), 0xFFFFFFFF, 14);
            canvas.Fill({x, y + 46, x + 64, y + 54}, kLine);
            canvas.Fill({x, y + 46, x + length, y + 54}, GetColor(heroine));
        }
    }

    void DrawGraph(scenes::Canvas& canvas) const
    {
        canvas.Fill(kGraph, kPlate);
        for (int stamina = 0; stamina <= kMaxStamina; stamina += 2000)
        {
            const int y = GetGraphY(stamina);
            canvas.Fill({kGraph.left, y, kGraph.right, y + 1}, kLine);
            canvas.Text(kGraph.left + 6, y - 16, std::to_string(stamina), kText, 12);
        }
        // A translucent column marks the current level. It is drawn before the curves, which stay
        // in full colour on top.
        canvas.Fill({GetGraphX(m_level), kGraph.top, GetGraphX(m_level + 1), kGraph.bottom}, 0x30FFFFFF);
        for (int heroine = 0; heroine < kHeroineCount; ++heroine)
        {
            for (int level = 1; level <= BATTLESTATUS::kMaxLevel; ++level)
            {
                const int y = GetGraphY(m_stamina[heroine][level - 1]);
                // Each level is a flat piece three pixels high that ends where the next one
                // begins, so the curve has no gaps sideways.
                canvas.Fill({GetGraphX(level), y - 1, GetGraphX(level + 1), y + 2}, GetColor(heroine));
            }
        }
    }

    // Multiplies before it divides, so the rounding is spread over the columns. One past the last
    // level gives exactly the right edge, which the callers use for the end of the last column.
    static int GetGraphX(int level) { return kGraph.left + (level - 1) * kGraph.Width() / BATTLESTATUS::kMaxLevel; }
    // Leaves 10 pixels below and 30 above: stamina 0 lies at 622, 4000 at 372 and 8000 at 122.
    static int GetGraphY(int stamina) { return kGraph.bottom - 10 - stamina * (kGraph.Height() - 40) / kMaxStamina; }

    // The game's own global party, not a copy, so a change of level here changes it for everything
    // that reads it.
    BATTLESTATUS& m_party = CBattleCommon::g_battleStatus;
    int m_level = 1;
    int m_stamina[kHeroineCount][BATTLESTATUS::kMaxLevel] = {};
};

const scenes::PageEntry<PartyPage> entry("party", "見本のゲームの七人");

} // namespace
