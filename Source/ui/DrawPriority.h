#pragma once

// The order in which everything is drawn, from the back to the front. A new kind of object gets its line here, where
// its neighbours can be seen.
//
// The whole scene is drawn first, then messages, menus and gauges (`Layer` in Object.h): what belongs to the scene
// never covers those, whatever its number. Objects of one number are drawn in the order of their creation. Where a name
// stands for a range, the object adds its own number.
namespace DrawPriority
{
enum : int
{
    // The scene: maps, fighters, the pictures of the story.
    Snapshot = 0, // stands in for all of it
    FieldFloor = 100,
    FieldArea = 101,
    FieldShadow = 102,
    FieldFrameGround = 103,
    FieldThing = 104, // the partner, too
    FieldObject = 105,
    FieldLeader = 106,
    FieldFrame = 107,
    FieldEdge = 108,
    FieldGroupRoom = 109,
    FieldLink = 110,
    FieldLabel = 111, // levels of units, marks of relay points
    BattleMap = 112,  // its layers lie behind it by their number
    BattleScreenEffect = 113,
    BattleBackObjects = 114, // a range
    BattleObjects = 40114,   // a range around it: by depth
    MobSign = 40124,         // who can be talked to in a free walk
    MobTalkIcon = 40129,     // who would be
    UnitMarks = 50114,       // lock cursor, partner button
    MultiLock = 50114,
    BattleMapFront = 50115, // a range
    MiniGauges = 50136,
    Visual = 50137,
    ObjectsBehindStands = 50138, // a range, like the next
    Stands = 60138,
    CheckerResultBack = 134437,
    ObjectsAmongStands = 134438, // a range, like the next two
    ObjectsBeforeStands = 160138,
    ObjectsInFront = 170138,
    SpeedLines = 180138,
    RadialLines = 180139,
    DamageValues = 180180,
    FieldBalloon = 180183, // the marks above a head

    // Over the scene: gauges and what lies under the message screen.
    Popups = 0,                 // unless their caller lifts them
    LocationMapBehind = 180138, // the map of places while another menu lies over it
    LocationPanelBehind = 180139,
    LocationButtonsBehind = 180140,
    MenuBackground = 180141,
    LocationMap = 180142,
    QuestSheet = 180142, // an announcement in the story
    ComboLists = 180142,
    ComboHits = 180145, // its digits lie behind it
    ComboHitLabel = 180146,
    ComboDamage = 180147, // the same
    ComboDamageLabel = 180148,
    Gauges = 180165,
    FieldOverlay = 180165, // small map, achievements
    GaugeIcons = 180166,   // a range, up to the next
    LastGaugeIcon = 180177,
    Radar = 180178,
    CheckerStart = 180179,
    CutIn = 180180,           // and the next
    LocationButtons = 180182, // and the next, with the focus
    Balloons = 180183,        // a range: the shadow of the lowest lies one below, its text one above
    AnveltGauge = 180207,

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
    QuestEffect = 180218,
    BattleMenu = 180218, // pause and game over; its buttons lie just above
    TensionUp = 180218,
    MessageObjects = 180218, // a range, like the next
    UiObjects = 190218,

    // Bars, menus and what opens above them.
    Bar = 200218,
    Button = 200219,
    Window = 200221,
    Choice = 200221,
    MenuText = 200222,
    MenuBar = 200223, // title and tabs
    CharacterBar = 200224,
    MenuMoney = 200224,
    TopMostWindow = 200226,
    InfoMessage = 200227,
    InfoText = 200228,
    HelpChip = 200229,
    HelpText = 200230,
    NewIcon = 200231,
    Box = 200232, // message box, event information
    BoxText = 200233,
    Confirmation = 200234,
    Default = 200235, // of an object that says nothing
    EditBox = 200236,
    HelpPage = 200236,
    MouseCursor = 200238,
    PartyMenuMarks = 200241,

    // Ways between two of them.
    BattleObjectReach = 10000, // to either side of BattleObjects
    ShadowBelowOwner = 20000,
};
} // namespace DrawPriority
