#pragma once

// The order in which objects are drawn, from the back to the front. Where a name stands for a range, the object adds
// its own number. Objects of one priority are drawn in the order of their creation.
namespace DrawPriority
{
enum : int
{
    Snapshot = 0,
    BattleMap = 112, // its layers lie behind it by their number
    BattleScreenEffect = 113,
    BattleBackObjects = 114, // a range
    BattleMapFront = 50115,  // a range

    // The story's scene.
    Visual = 50137,
    ObjectsBehindStands = 50138, // a range, like the next four
    Stands = 60138,
    ObjectsAmongStands = 134438,
    ObjectsBeforeStands = 160138,
    ObjectsInFront = 170138,
    SpeedLines = 180138,
    RadialLines = 180139,
    MenuBackground = 180141,
    CutIn = 180180, // and the next

    // The message screen.
    NameWindow = 180208,
    NameText = 180209,
    MessageWindow = 180210,
    Backlog = 180211,
    Face = 180212,
    TimeGauge = 180213,
    MessageLine = 180214,
    MessageText = 180215,
    WaitMark = 180215,
    Mascot = 180215,
    Gallery = 180215, // thumbnails, labels and arrows
    NameWindowInFront = 180216,
    NameTextInFront = 180217,
    MessageObjects = 180218, // a range, like the next
    UiObjects = 190218,

    // Bars, menus and what opens above them.
    Bar = 200218,
    Button = 200219,
    Window = 200221,
    Choice = 200221,
    MenuText = 200222,
    MenuBar = 200223, // title and tabs
    TopMostWindow = 200226,
    InfoMessage = 200227,
    InfoText = 200228,
    HelpChip = 200229,
    HelpText = 200230,
    NewIcon = 200231,
    Box = 200232, // message box, event information
    BoxText = 200233,
    Confirmation = 200234,
    Default = 200235,
    EditBox = 200236,
    MouseCursor = 200238,
};
} // namespace DrawPriority
