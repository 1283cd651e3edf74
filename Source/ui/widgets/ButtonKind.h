#pragma once

#include <cstdint>
#include <initializer_list>

// What a button belongs to. The keys move the focus among buttons of the kinds that a screen joins; tables of
// the game hold the numbers.
namespace ButtonKind
{
enum : int
{
    Alone = -1,    // no keys lead to it
    ScrollBar = 0, // of lists, with its arrows
    ControlBar = 1,
    SaveBar = 2,
    MenuCommand = 3, // title, quit, back
    AutoBar = 4,
    AutoSlider = 5,
    SkipBar = 6,
    SkipSlider = 7,
    QuickChoice = 8,
    QuickSwitch = 9,
    QuickSlider = 10,
    MenuTab = 11,
    SoundBar = 12,
    SaveSlot = 13,
    BacklogVoice = 14,
    BacklogLine = 15,
    SettingChoice = 16,
    SettingSwitch = 17,
    SettingSlider = 18,
    GalleryTab = 20,
    Slideshow = 21,
    SlideshowSlider = 22,
    Party = 25, // 25 to 31 belong to the camp menus
    WindowLeft = 26,
    WindowRight = 27, // left and right never lead from WindowLeft to WindowRight
    PartyBonus = 29,
    Equipment = 30,
    EquipmentPart = 31,
    QuestTab = 33, // never scrolls its list
    Quest = 34,
    Help = 35,
    GameOver = 36,
    Pause = 37,
    CheckerStage = 38,
    Location = 39,
    RankingRow = 41,
    Ranking = 42,
};
} // namespace ButtonKind

// A set of them.
class ButtonKinds
{
public:
    constexpr ButtonKinds() = default;
    constexpr ButtonKinds(std::initializer_list<int> kinds)
    {
        for (const int kind : kinds)
            Add(kind);
    }

    constexpr void Add(int kind) { m_bits |= Bit(kind); }
    constexpr void Remove(int kind) { m_bits &= ~Bit(kind); }
    constexpr bool Has(int kind) const { return (m_bits & Bit(kind)) != 0; }
    constexpr bool IsEmpty() const { return m_bits == 0; }

private:
    static constexpr std::uint64_t Bit(int kind) { return kind >= 0 && kind < 64 ? std::uint64_t{1} << kind : 0; }

    std::uint64_t m_bits = 0;
};
