/*
 * Shows the layered figures of the sample game on two pages: the whole cast in three rows, and
 * single motions as strips of still frames. Each page owns a Wardrobe, which writes the sample
 * pack to a scratch folder, loads the game's tables from it, builds units and plays motions by
 * name. Keys change a page's state in Update; Draw paints the units onto the wardrobe's own
 * surface and then shows that on the canvas. On the first page one jump clock sets both motion and
 * height; on the second, drawing itself poses the one unit.
 */
#include "dressup/model/DressUpItem.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpParts.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/Pack.h"
#include "host/Text.h"
#include "sampledata/model/Models.h"
#include "sampledata/model/Motions.h"
#include "scenes/Page.h"
#include "scenes/ShapeOutline.h"
#include "scenes/Surfaces.h"

#include <algorithm>

namespace
{

constexpr int kWidth = 1280;
constexpr int kHeight = 720;
constexpr std::uint32_t kSky = 0xFF66809C;
constexpr std::uint32_t kGround = 0xFF4A5C70;
constexpr std::uint32_t kOutlineColor = 0x666666;

constexpr int kHeroineCount = 7;
// The order carries meaning: ChangeClothes and ChangeWeapons equip the first seven, and
// ModelsPage::Draw splits the list at 7 and 14 into its rows.
const char* const kUnits[] = {
    "001_SORIHA",       "002_MIRUSE",     "002_TAVINA",       "002_YOMELI",         "002_KASERI",
    "002_RINOHA",       "002_URO",        "001_KIYANE",       "003_TOWN0",          "003_TOWN1",
    "003_TOWN2",        "003_TOWN3",      "003_TOWN4",        "000_DUMMY",          "002_EVOL_KNIFE01",
    "002_EVOL_SWORD01", "002_EVOL_AXE01", "002_EVOL_SPEAR01", "116_NEWWHITEDIRAVI", "116_NEWBLACKDIRAVI",
    "116_NEWREDDIRAVI"};

// The sample game's models and motions, written anew from their sources and loaded as the game does.
class Wardrobe
{
public:
    // The steps depend on each other: the pack has to be written before it is opened, and the
    // types, items and default parts are read out of the open pack.
    Wardrobe() : m_surfaces(scenes::NewSurfaceManager(64 << 20)), m_screen(scenes::NewSurface(kWidth, kHeight))
    {
        const sampledata::Sources sources("Sample");
        const std::filesystem::path folder = scenes::GetScratchFolder("models");
        sampledata::Content content;
        sampledata::WriteModels(sources, content);
        sampledata::WriteMotions(sources, content);
        content.Write(folder);
        m_motions = sampledata::ReadMotions(sources);

        m_pack.Open(host::FromUtf8((folder / "Sprite.pac").string()));
        GetModelTypeManager().Load(&m_pack, CModelTypeManager::kFileName);
        LoadItemList(&m_pack);
        LoadDefaultParts(*m_surfaces, &m_pack);
        SeedBlinking(1);
    }
    // The body runs before the members are destroyed, so the default parts go while the surface
    // manager they were loaded with still exists.
    ~Wardrobe() { ReleaseDefaultParts(); }

    // The unit is built on this wardrobe's surface manager, so it must be gone before the wardrobe
    // is. The number has to be a valid index into kUnits: 0 loads 001_SORIHA.unt.
    std::unique_ptr<CDressUpUnit> NewUnit(int number) const
    {
        auto unit = std::make_unique<CDressUpUnit>(m_surfaces.get());
        unit->Load(&m_pack, kUnits[number] + std::string(".unt"));
        return unit;
    }

    const std::vector<sampledata::MotionSource>& GetMotions() const { return m_motions; }

    // Loads the motion afresh at each call. An unknown name or a failed load leaves the unit with
    // the motion it has, which Hop relies on when it passes an empty name.
    void Play(CDressUpUnit& unit, std::string_view name) const
    {
        const auto source = std::ranges::find(m_motions, name, &sampledata::MotionSource::name);
        const auto motion = std::make_shared<CDressUpMotion>();
        if (source != m_motions.end() && motion->Load(&m_pack, source->fileName))
            unit.SetMotion(motion, true);
    }

    CSurface& GetScreen() const { return *m_screen; }

    void DrawGround(float y) const { m_screen->FillRect({0, y, kWidth, y + 4}, kGround); }

private:
    CPack m_pack;
    std::unique_ptr<CSurfaceManager> m_surfaces;
    std::shared_ptr<CSurface> m_screen;
    std::vector<sampledata::MotionSource> m_motions;
};

// Everybody at once, the seven in front.
class ModelsPage : public scenes::Page
{
public:
    ModelsPage()
    {
        for (int number = 0; number < std::ssize(kUnits); ++number)
            m_units.push_back(m_wardrobe.NewUnit(number));
    }

    void Update(const scenes::Input& input) override
    {
        constexpr const char* kActs[] = {"Stand", "Walk", "Run", "Jump", "Swing", "Smash", "Thrust", "Cheer"};
        for (int i = 0; i < std::ssize(kActs); ++i)
        {
            if (input.IsPressed(static_cast<std::uint8_t>(host::key::Digit1 + i)))
                Act(kActs[i]);
        }
        if (input.IsPressed(host::key::C))
            ChangeClothes();
        if (input.IsPressed(host::key::W))
            ChangeWeapons();
        // A press counts as 1 and flips the flag, otherwise the 0 leaves it alone. The look below
        // advances by the same 0 or 1 and wraps from 3 to 0.
        m_facesRight ^= input.IsPressed(host::key::F);
        m_hasOutline ^= input.IsPressed(host::key::O);
        m_isLarge ^= input.IsPressed(host::key::Z);
        m_look = (m_look + input.IsPressed(host::key::T)) % std::ssize(kLooks);
        m_angle += input.IsDown(host::key::R) ? 512 : 0;

        Hop();
        for (const auto& unit : m_units)
        {
            unit->SetFacing(m_facesRight);
            unit->Update(1);
        }
    }

    void Draw(scenes::Canvas& canvas) override
    {
        constexpr int kFirstFoe = 14;
        m_wardrobe.GetScreen().Clear(kSky);
        // The rows go from back to front, so that nearer ones cover those behind. Only the
        // heroines' row follows the zoom key.
        DrawRow(kFirstFoe, static_cast<int>(m_units.size()), 270, 256);
        DrawRow(kHeroineCount, kFirstFoe, 430, 256);
        DrawRow(0, kHeroineCount, 700, m_isLarge ? 512 : 256);
        scenes::Show(canvas, 0, 0, m_wardrobe.GetScreen());
        canvas.Text(16, 8,
                    "1-8 stand, walk, run, jump, three blows, cheer   C clothes   W weapons   F face   R roll   "
                    "T tint   O outline   Z zoom");
    }

private:
    struct Look
    {
        std::uint32_t mode;
        int param;
    };
    static constexpr Look kLooks[] = {
        {DrawMode::Normal, 256}, {DrawMode::Alpha, 140}, {DrawMode::Tint, 0xFF9070}, {DrawMode::Light, 150}};
    static constexpr int kJumpFrames = 44;

    // Jump starts the clock at 0. Any other motion stops it at -1, which also puts the units back
    // on the ground in DrawRow.
    void Act(std::string_view motion)
    {
        m_jumpTime = motion == "Jump" ? 0 : -1;
        for (const auto& unit : m_units)
            m_wardrobe.Play(*unit, motion);
    }

    // Up, down, a landing, and again.
    void Hop()
    {
        if (m_jumpTime < 0)
            return;
        // Runs from 0 to 55: 44 frames in the air and 12 on the ground. Act has already played
        // Jump at 0, so the first step here gives 1. Fall starts at 22, the top of the arc, and
        // Land at 44.
        m_jumpTime = (m_jumpTime + 1) % (kJumpFrames + 12);
        const char* next = m_jumpTime == 0                 ? "Jump"
                           : m_jumpTime == kJumpFrames / 2 ? "Fall"
                           : m_jumpTime == kJumpFrames     ? "Land"
                                                           : "";
        for (const auto& unit : m_units)
            m_wardrobe.Play(*unit, next);
    }

    void ChangeClothes()
    {
        // Where each kind of costume begins, and how many there are of it.
        constexpr std::pair<int, int> kKinds[] = {{10000, 44}, {10044, 68}, {10112, 12}, {10124, 24}, {10148, 13}};
        ++m_clothes;
        for (int i = 0; i < kHeroineCount; ++i)
        {
            // With m_clothes at 1, heroine 2 gets 10000 + (5 + 14) % 44 = 10019 of the first kind
            // and 10044 + (5 + 20) % 68 = 10069 of the second. The step of 5 shares no factor with
            // the counts, so repeated presses go through a whole kind.
            for (const auto& [first, count] : kKinds)
                m_units[i]->AddItem(first + (m_clothes * 5 + i * (first == 10044 ? 10 : 7)) % count);
        }
    }

    void ChangeWeapons()
    {
        constexpr int kFirstWeapon = 1000;
        constexpr int kWeaponCount = 66;
        ++m_weapons;
        // Offsets of ten give the seven different weapons. On the sixth press heroine 6 wraps
        // round: (6 + 60) % 66 is 0, hence item 1000.
        for (int i = 0; i < kHeroineCount; ++i)
            m_units[i]->AddItem(kFirstWeapon + (m_weapons + i * 10) % kWeaponCount);
    }

    // Spreads the units from first up to, but not including, end over the width. The range must
    // not be empty, as its length is a divisor.
    void DrawRow(int first, int end, float ground, int zoom)
    {
        // The clamp turns both -1 and the landing's 45 to 55 into an end of the arc, where the
        // height is 0. At 22 it is 22 * 22 / 8 = 60.5.
        const int time = std::clamp(m_jumpTime, 0, kJumpFrames);
        const float height = float(time * (kJumpFrames - time)) / 8;
        m_wardrobe.DrawGround(ground);
        for (int i = first; i < end; ++i)
        {
            const int x = kWidth * (2 * (i - first) + 1) / (2 * (end - first));
            m_units[i]->Draw(m_wardrobe.GetScreen(), float(x), ground - height, zoom, zoom, m_angle,
                             kLooks[m_look].mode, kLooks[m_look].param, m_hasOutline, DrawMode::ColorHalf,
                             kOutlineColor);
        }
    }

    Wardrobe m_wardrobe;
    std::vector<std::unique_ptr<CDressUpUnit>> m_units;
    int m_clothes = 0;
    int m_weapons = 0;
    int m_jumpTime = -1;
    int m_look = 0;
    int m_angle = 0;
    bool m_facesRight = false;
    bool m_hasOutline = false;
    bool m_isLarge = false;
};

// Motions frame beside frame, four to a page.
class MotionsPage : public scenes::Page
{
public:
    void Update(const scenes::Input& input) override
    {
        const int pages = (static_cast<int>(m_wardrobe.GetMotions().size()) + kRows - 1) / kRows;
        // Adding pages keeps the value from going negative: P on page 0 of 3 gives (0 + 3 - 1) % 3
        // = 2.
        m_page = (m_page + pages + input.IsPressed(host::key::N) - input.IsPressed(host::key::P)) % pages;
        m_showsShapes ^= input.IsPressed(host::key::S);
        if (input.IsPressed(host::key::A))
            m_unit->SetLayer(1 - m_unit->GetLayer());
        if (input.IsPressed(host::key::U))
            m_unit = m_wardrobe.NewUnit(m_number = (m_number + 1) % std::ssize(kUnits));
    }

    void Draw(scenes::Canvas& canvas) override
    {
        CSurface& screen = m_wardrobe.GetScreen();
        screen.Clear(kSky);
        for (int row = 0; row < kRows; ++row)
            m_wardrobe.DrawGround(float(GetGround(row)));
        // One unit serves for every frame, so it has to be drawn as soon as it is posed.
        ForEachFrame([&](Point at) {
            m_unit->Draw(screen, float(at.x), float(at.y));
            if (m_showsShapes)
                DrawShapes(screen, at);
        });
        scenes::Show(canvas, 0, 0, screen);
        for (int row = 0; const sampledata::MotionSource* motion = GetMotion(row); ++row)
            canvas.Text(4, GetGround(row) - kRowHeight + 8, motion->name);
        canvas.Text(760, 0, "N next   P previous   U unit   A in the air   S shapes");
    }

private:
    static constexpr int kRows = 4;
    static constexpr int kRowHeight = kHeight / kRows;
    static constexpr int kFrames = 9;

    static int GetGround(int row) { return (row + 1) * kRowHeight - 8; }

    // Null after the fourth row and after the last motion, which is what ends the loops over rows.
    const sampledata::MotionSource* GetMotion(int row) const
    {
        const std::size_t index = m_page * kRows + row;
        return row < kRows && index < m_wardrobe.GetMotions().size() ? &m_wardrobe.GetMotions()[index] : nullptr;
    }

    // Poses the unit for each place of the page.
    void ForEachFrame(const std::function<void(Point)>& draw)
    {
        for (int row = 0; const sampledata::MotionSource* motion = GetMotion(row); ++row)
        {
            m_wardrobe.Play(*m_unit, motion->name);
            for (int frame = 0; frame < kFrames; ++frame)
            {
                // Even steps from 1 to the motion's length, both included: a length of 17 gives 1,
                // 3, 5 and so on to 17.
                m_unit->SetMotionTime(1 + double(motion->length - 1) * frame / (kFrames - 1));
                draw({kWidth * (2 * frame + 1) / (2 * kFrames), GetGround(row)});
            }
        }
    }

    void DrawShapes(CSurface& screen, Point at) const
    {
        constexpr std::pair<int, std::uint32_t> kChannels[] = {{ShapeChannel::Body, 0xFF60F080}, {0, 0xFFF06050}};
        for (const auto& [channel, color] : kChannels)
        {
            collision::CShapeList shapes;
            m_unit->GetCollisionShapes(shapes, channel, ShapeSource::Motion | ShapeSource::Parts);
            shapes.Move(at.x, at.y, 0);
            for (const auto& shape : shapes.GetShapes())
                scenes::DrawShape(screen, *shape, color);
        }
    }

    Wardrobe m_wardrobe;
    // The initializer uses m_wardrobe, which therefore has to be declared first.
    std::unique_ptr<CDressUpUnit> m_unit = m_wardrobe.NewUnit(0);
    int m_number = 0;
    int m_page = 0;
    bool m_showsShapes = false;
};

const scenes::PageEntry<ModelsPage> models("models", "The layered figures: motions, clothes, weapons, tints, outline");
const scenes::PageEntry<MotionsPage> motions("motions", "Every motion of the layered figures as a strip of frames");

} // namespace
