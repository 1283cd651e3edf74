/*
 * Lets text commands question and steer the running game. A word reads something and answers with
 * text; an order changes something and answers with true or false. ReadPlayWord and RunPlayOrder
 * look for the name in the tables here and then in the field tables, and hand over a single
 * argument string, which each function takes apart itself. The functions work directly on the
 * global state of the game, so an answer holds for the moment of the call. Numbers are mostly read
 * with std::stoi, which throws when the text does not begin with one.
 */
#include "app/PlayWords.h"

#include "adv/balloon/Balloon.h"
#include "adv/balloon/BalloonManager.h"
#include "adv/balloon/ScriptSequenceManager.h"
#include "adv/menu/MenuManager.h"
#include "adv/scene/ObjectGroupRecord.h"
#include "adv/scene/ScriptObject.h"
#include "adv/scene/ScriptObjectGroup.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/sound/Bgm.h"
#include "adv/scene/sound/SceneSound.h"
#include "adv/scene/stand/Stand.h"
#include "adv/scene/stand/StandRecord.h"
#include "battle/hud/gauge/GaugeManager.h"
#include "battle/hud/info/BattleInfoManager.h"
#include "battle/hud/info/ComboInfoList.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/rule/BattleManager.h"
#include "battle/rule/BattleRewards.h"
#include "battle/rule/BattleRoster.h"
#include "battle/script/BattleSave.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "challenge/checker/CheckerRecords.h"
#include "challenge/ranking/RankingMenu.h"
#include "challenge/ranking/RankingMenuDetail.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/Draw.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/window/FrameTimer.h"
#include "engine/script/Script.h"
#include "game/FrameSteps.h"
#include "game/GameManager.h"
#include "game/SceneState.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemAccess.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "game/save/History.h"
#include "game/save/SaveActions.h"
#include "game/save/SaveSlots.h"
#include "host/Files.h"
#include "host/Text.h"
#include "menu/common/HelpInfoWindow.h"
#include "menu/common/MenuCharManager.h"
#include "quest/QuestManager.h"
#include "state/Backlog.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "state/UserFiles.h"
#include "ui/ObjectManager.h"
#include "ui/text/String.h"
#include "ui/widgets/Button.h"

#include <algorithm>
#include <cstdio>
#include <map>
#include <set>
#include <sstream>
#include <stdexcept>

namespace
{

// One row of a table that turns a constant into the text printed for it.
struct ValueName
{
    int value;
    const char* name;
};

constexpr ValueName kStates[] = {
    {ControllerState::Play, "Play"},
    {ControllerState::WindowsHidden, "WindowsHidden"},
    {ControllerState::Confirming, "Confirming"},
    {ControllerState::MenuOpening, "MenuOpening"},
    {ControllerState::Menu, "Menu"},
    {ControllerState::MenuClosed, "MenuClosed"},
    {ControllerState::PendingAction, "PendingAction"},
    {ControllerState::Loading, "Loading"},
    {ControllerState::Auto, "Auto"},
    {ControllerState::Skip, "Skip"},
    {ControllerState::GalleryCg, "GalleryCg"},
    {ControllerState::GalleryBgm, "GalleryBgm"},
    {ControllerState::GalleryScene, "GalleryScene"},
    {ControllerState::GalleryEvent, "GalleryEvent"},
    {ControllerState::CharacterViewer, "CharacterViewer"},
    {ControllerState::GalleryHidden, "GalleryHidden"},
    {ControllerState::HelpPage, "HelpPage"},
};

constexpr ValueName kWaits[] = {
    {WaitWord::Stopped, "Stopped"},
    {WaitWord::Run, "Run"},
    {WaitWord::Message, "Message"},
    {WaitWord::MessagePage, "MessagePage"},
    {WaitWord::MessageAuto, "MessageAuto"},
    {WaitWord::MessageVoice, "MessageVoice"},
    {WaitWord::VoicePosition, "VoicePosition"},
    {WaitWord::Effect, "Effect"},
    {WaitWord::Visual, "Visual"},
    {WaitWord::Stand, "Stand"},
    {WaitWord::Se, "Se"},
    {WaitWord::LoopVoice, "LoopVoice"},
    {WaitWord::Bgm, "Bgm"},
    {WaitWord::Movie, "Movie"},
    {WaitWord::Time, "Time"},
    {WaitWord::ChoiceMenu, "ChoiceMenu"},
    {WaitWord::ChoiceButtons, "ChoiceButtons"},
    {WaitWord::MessageBox, "MessageBox"},
    {WaitWord::Menu, "Menu"},
    {WaitWord::ScriptObject, "ScriptObject"},
    {WaitWord::ScriptObjectGroup, "ScriptObjectGroup"},
    {WaitWord::ExtraMode, "ExtraMode"},
    {WaitWord::DrawnFrame, "DrawnFrame"},
    {WaitWord::SystemSe, "SystemSe"},
    {WaitWord::SystemVoice, "SystemVoice"},
    {WaitWord::Show, "Show"},
};

// A value without a row is printed as its number, so a constant that is missing from a table can
// still be told apart from the others.
template <std::size_t Count>
std::string FindName(const ValueName (&names)[Count], int value)
{
    for (const ValueName& row : names)
        if (row.value == value)
            return row.name;
    return std::to_string(value);
}

// The argument is "X Y"; a number that is missing counts as 0.
std::string ReadPixel(const std::string& argument)
{
    int x = 0;
    int y = 0;
    std::istringstream(argument) >> x >> y;
    // The mask leaves 24 bits, so there are never more than six digits: 0xFF00A0FF becomes 00A0FF.
    // With the closing zero that takes 7 of the 8 bytes.
    char text[8];
    std::snprintf(text, sizeof text, "%06X", g_screenSurface->GetPixel(x, y) & 0xFFFFFF);
    return text;
}

// A text goes before a number: only a key that has no string is looked up among the integers. The
// key arrives as UTF-8 and is converted before the search, and a text is converted back for the
// answer.
std::string ReadMap(const std::string& argument)
{
    const std::string key = host::FromUtf8(argument);
    const auto text = g_stateMap.m_mapString.find(key);
    return text != g_stateMap.m_mapString.end() ? host::ToUtf8(text->second) : std::to_string(g_stateMap.GetInt(key));
}

std::string ReadSlotComment(const std::string& slot)
{
    SaveHeader header;
    // Only a positive result counts as a header that could be read; the comment is the message
    // text stored in it.
    return ReadSaveSlotHeader(std::stoi(slot), header) > 0 ? host::ToUtf8(header.texts.GetString(key::Message))
                                                           : "none";
}

// The argument is "NAME MARKER", and without a marker the script starts at 0. State and wait word
// are set before the loading, so that no menu or wait left over from before holds up the new
// script.
bool StartScript(const std::string& argument)
{
    std::string name;
    int marker = 0;
    std::istringstream(argument) >> name >> marker;
    g_nControllerState = ControllerState::Play;
    g_nWaitWord = WaitWord::Run;
    return GetGameManager().LoadScript(name, marker);
}

bool ChangeFlag(const std::string& argument)
{
    int flag = 0;
    int value = 0;
    // Both numbers must be there. With one missing no flag is touched and the order answers false.
    if (!(std::istringstream(argument) >> flag >> value))
        return false;
    SetScriptFlag(flag, value);
    return true;
}

// Writes straight into the word of g_settings that FindWord points to. A number for which it gives
// null changes nothing and answers false.
bool ChangeSetting(const std::string& argument)
{
    int number = -1;
    int value = 0;
    std::istringstream(argument) >> number >> value;
    std::int32_t* const word = g_settings.FindWord(number);
    if (word)
        *word = value;
    return word != nullptr;
}

bool SetWindowMode(const std::string& argument)
{
    // The manager's SetWindowMode is given no mode, so the setting has to be in place before the
    // call.
    g_settings.windowMode = std::stoi(argument);
    GetGameManager().SetWindowMode();
    return true;
}

// The answer is the file and the volume, or "none" when no music exists or its number has no row
// in the table.
std::string ReadMusic(const std::string&)
{
    const BgmRow* const row = g_currentBgm ? g_gameTables.bgms.Find(g_currentBgm->GetNumber()) : nullptr;
    return row ? host::ToUtf8(row->file) + " " + std::to_string(g_currentBgm->GetVolume()) : "none";
}

// "Soriha.spm smile 640 720": who stands at a position, how she looks and where she is now.
std::string ReadStandLook(const std::string& position)
{
    const CStand* const stand = FindStand(std::stoi(position));
    const CharacterRow* const row = stand ? g_gameTables.characters.Find(stand->GetRow()) : nullptr;
    if (!row)
        return "none";
    return host::ToUtf8(row->stand + " " + row->expression) + " " + std::to_string(stand->GetX()) + " " +
           std::to_string(stand->GetY());
}

// The number that ShowPattern took last. It changes when ComposeFace picks eyes or a mouth that
// belong to another pattern.
std::string ReadStandPattern(const std::string& position)
{
    const CStand* const stand = FindStand(std::stoi(position));
    return stand ? std::to_string(stand->m_nPattern) : "none";
}

// The picture of the face that can be seen.
std::string ReadFace(const std::string&)
{
    // A face object may exist without being visible: with its counter at 0 it is treated as
    // absent.
    const bool isSeen = g_currentFace && g_currentFace->m_counter.GetValue() > 0;
    return isSeen ? host::ToUtf8(g_gameTables.characters.Find(g_currentFace->m_nId)->face) : "none";
}

// The balloons of a character, the oldest first; what is written in them.
std::string ReadBalloonTexts(const std::string& character)
{
    std::string texts;
    // The separator is put before each text but the first, so two balloons read "one | two".
    for (const CBalloon* const balloon : CBalloonManager::GetInstance().GetBalloonsOfChar(std::stoi(character)))
        texts += (texts.empty() ? "" : " | ") + balloon->GetText()->GetLayout().GetPlainText();
    return texts.empty() ? "none" : host::ToUtf8(texts);
}

// How loud the sound of that id is heard, of 256.
template <SoundTable& Sounds>
std::string ReadLoudness(const std::string& id)
{
    // The table is a template argument, so one body serves the effects and the looped voices, and
    // each version is still a plain function that fits into g_playWords.
    const CSceneSound* const sound = Sounds.Find(std::stoi(id));
    return sound ? std::to_string(sound->GetHeardVolume()) : "none";
}

// How many quarters of the screen, counted from its top, hold sprites of a group.
std::string ReadGroupSpread(const std::string& number)
{
    const CScriptObjectGroup* const group = FindObjectGroup(std::stoi(number));
    if (!group)
        return "none";
    std::set<int> quarters;
    for (const TObjectPointer<CScriptObject>& sprite : group->GetSprites())
        if (sprite && sprite->GetY() >= 0 && sprite->GetY() < g_nBaseScreenHeight)
            quarters.insert(sprite->GetY() * 4 / g_nBaseScreenHeight);
    return std::to_string(quarters.size());
}

// Pictures of the scene that an order has put aside.
std::map<std::string, std::vector<std::uint32_t>> g_keptPictures;

// Copies the pixels of the last picture the object manager has. Without one the result is empty,
// which KeepPicture and ReadLikeness both take as a failure.
std::vector<std::uint32_t> TakePicture()
{
    std::vector<std::uint32_t> pixels;
    if (const auto& picture = g_objectManager->GetLastPicture())
        picture->CopyFromPixels(pixels);
    return pixels;
}

bool KeepPicture(const std::string& name)
{
    // A picture kept earlier under the same name is replaced, even by an empty one.
    g_keptPictures[name] = TakePicture();
    return !g_keptPictures[name].empty();
}

// Percent of the pixels that are as they were; only all of them are 100.
std::string ReadLikeness(const std::string& name)
{
    const std::vector<std::uint32_t> now = TakePicture();
    const std::vector<std::uint32_t>& before = g_keptPictures[name];
    // An unknown name has just been given an empty picture by the lookup. It fails here, because
    // either the sizes differ or there is no picture now either. Pictures of different sizes are
    // not compared.
    if (now.size() != before.size() || now.empty())
        return "none";
    std::size_t same = 0;
    for (std::size_t i = 0; i < now.size(); ++i)
        same += now[i] == before[i];
    // The division rounds down, so a single different pixel among a thousand gives 99.
    return std::to_string(same * 100 / now.size());
}

// Everything live goes and is made again from the records, as after a load.
bool RebuildScene(const std::string&)
{
    // The order matters: the records must hold the current state before the reset takes the live
    // objects away, and the dead ones are flushed before the new ones are made, so that the two do
    // not meet.
    StoreStory();
    GetGameManager().ResetScene({.fadeSounds = true, .keepsScreen = true});
    g_objectManager->FlushDeadObjects();
    GetGameManager().RebuildScene();
    return true;
}

bool SaveGame(const std::string& slot)
{
    return GetGameManager().SaveSlot(std::stoi(slot));
}

// As the player does it, without the question before.
bool LoadGame(const std::string& slot)
{
    // ConfirmLoadFromStory takes no slot, so the number is left in g_slotChoice, as a choice in
    // the slot menu. The order succeeds when the controller is then in PendingAction.
    g_slotChoice.slot = std::stoi(slot);
    ConfirmLoadFromStory();
    return g_nControllerState == ControllerState::PendingAction;
}

// True says only that the step was asked for, not where it has led. The same goes for
// JumpToNextChoice.
bool StepBack(const std::string&)
{
    ConfirmStepBack();
    return true;
}

// To a line of the backlog; 1 is the one before the newest.
bool ReturnToLine(const std::string& linesBack)
{
    const std::size_t distance = std::stoul(linesBack);
    // Checked before the iterator is moved, which must not go in front of the first line.
    if (distance >= g_backlog.size())
        return false;
    // The newest line has the distance 0. With 10 lines, 1 leads to index 8 and 9 to the oldest.
    const BACKLOGRECORD& line = *(g_backlog.end() - 1 - static_cast<std::ptrdiff_t>(distance));
    // ConfirmBacklogLine gets no argument either; the goal waits in g_backlogJump. It is confirmed
    // only if CanGoBackTo accepts it.
    g_backlogJump = {line.jumpId, line.jumpCounter};
    if (!CanGoBackTo(g_backlogJump))
        return false;
    ConfirmBacklogLine();
    return true;
}

bool JumpToNextChoice(const std::string&)
{
    ConfirmNextChoice();
    return true;
}

bool OpenMenu(const std::string& argument)
{
    CMenuManager::GetInstance().OpenMenu(std::stoi(argument));
    return true;
}

// Turns a HUD switch on, as a save that holds it would. The next battle turns most of them off again.
bool TurnOnHudSwitch(const std::string& argument)
{
    constexpr int kShown = 4;
    // A number outside the switches throws through at() and changes nothing.
    g_hudSwitch.at(std::stoi(argument)) = kShown;
    CBattleCommon::ApplyUnlockState();
    // The switch is already on at this point. Without the parts of the HUD there is nothing to
    // refresh, and the order answers false.
    if (!m_opBattleInfoManager || !g_comboInfoList)
        return false;
    m_opBattleInfoManager->Refresh();
    g_comboInfoList->Setup();
    return true;
}

bool ShowOverlay(const std::string& name)
{
    // Other names are turned away here, so the choice below can take whatever is not "banner" for
    // "practice".
    if (!m_opBattleInfoManager || (name != "banner" && name != "practice"))
        return false;
    name == "banner" ? m_opBattleInfoManager->ShowCheckerStart() : m_opBattleInfoManager->CreatePracticeMenu();
    return true;
}

std::string CountGauges(const std::string&)
{
    // The list of children can hold pointers to gauges that are gone; only those that still point
    // to one are counted. Without a manager the count is 0.
    const auto isThere = [](const CObjectPointer& gauge) { return static_cast<bool>(gauge); };
    return std::to_string(m_opGaugeManager ? std::ranges::count_if(m_opGaugeManager->GetChildren(), isThere) : 0);
}

// The leader comes first, then the partner.
std::string ReadRoles(const std::string&)
{
    const BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    return std::to_string(party.leader) + " " + std::to_string(party.partner);
}

// The rows of her five costumes.
std::string ReadCostumes(const std::string& heroine)
{
    std::string rows;
    // A negative id is an empty place and is shown as "-", so the position in the answer remains
    // the number of the slot: "12 - 7" has nothing in slot 1.
    for (const int id : CBattleCommon::g_battleStatus.heroines.at(std::stoi(heroine)).costumes)
        rows += (rows.empty() ? "" : " ") + (id < 0 ? "-" : std::to_string(GetItemStorage().FindCostume(id).row));
    return rows;
}

// The argument is "NUMBER SLOT". The unit's model may be of another type; the cast then gives null
// and the answer is "none", just as for a unit that does not exist.
std::string ReadOutfit(const std::string& argument)
{
    int number = 0;
    int slot = 0;
    std::istringstream(argument) >> number >> slot;
    const std::shared_ptr<CostumeUnit> unit = GetCostumeManager().FindUnit(number);
    const auto* model = unit ? dynamic_cast<const CDressUpUnit*>(unit->model) : nullptr;
    return model ? std::to_string(model->GetSlotItem(slot)) : "none";
}

template <ItemPlace Place>
std::string ReadItemCounts(const std::string&)
{
    // The three numbers are weapons, techniques and costumes, in this order, for the place given
    // as template argument.
    const CItemAccess& items = GetItemAccess();
    return std::to_string(items.GetWeaponCount(Place)) + " " + std::to_string(items.GetCommandCount(Place)) + " " +
           std::to_string(items.GetCostumeCount(Place));
}

template <std::int32_t HeroineStatus::*value>
std::string ReadOfHeroine(const std::string& heroine)
{
    // The field is chosen by a member pointer in the template argument, so a further number of
    // HeroineStatus needs only a row in g_playWords. A heroine outside the list throws.
    return std::to_string(CBattleCommon::g_battleStatus.heroines.at(std::stoi(heroine)).*value);
}

// "HEROINE" is her weapon, "HEROINE SLOT" a technique: its row, and its open power-up slots.
std::string ReadEquipped(const std::string& argument)
{
    int heroine = -1;
    int slot = -1;
    std::istringstream words(argument);
    // Whether the second number could be read decides what is meant: "2" asks for a weapon, "2 0"
    // for the technique in slot 0.
    const bool isTechnique = static_cast<bool>(words >> heroine >> slot);
    const HeroineStatus& status = CBattleCommon::g_battleStatus.heroines.at(heroine);
    const ItemRecord& weapon = GetItemStorage().FindWeapon(status.weapon);
    // The slot is used only in the branch for techniques, so the missing number of a weapon
    // question never reaches at().
    const ItemRecord& item = isTechnique ? GetItemStorage().FindCommand(status.commands.at(slot)) : weapon;
    std::string text = std::to_string(item.row) + " ";
    // The values follow one another without a gap, and closed slots leave no trace: row 31 with 5,
    // closed and 2 reads "31 52".
    for (const int value : item.slots)
        text += value == PowerupSlot::Closed ? "" : std::to_string(value);
    // An item with an id of 0 or less is taken for an empty place, and the text built above is
    // dropped.
    return item.id > 0 ? text : "none";
}

bool GiveBoosts(const std::string& argument)
{
    int heroine = -1;
    int count = 0;
    std::istringstream(argument) >> heroine >> count;
    // Sets the number and does not add to it, so repeating the order changes nothing.
    CBattleCommon::g_battleStatus.heroines.at(heroine).libidoBoosts = count;
    return true;
}

// These four do what the player would do in the camp.
bool ChoosePartner(const std::string& heroine)
{
    BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    // She becomes a member of the party as well. The partner before her keeps her membership and
    // only loses the role.
    party.heroines.at(std::stoi(heroine)).isMember = 1;
    party.partner = std::stoi(heroine);
    return true;
}

bool GiveWeapon(const std::string& argument)
{
    int heroine = -1;
    int row = -1;
    std::istringstream(argument) >> heroine >> row;
    const WeaponItem item = CreateWeaponItem(row, 1, false);
    // The weapon must lie in the storage before its id is equipped, because the heroine holds only
    // the id and the record is found through it. If the storage takes no more, the second call is
    // not made.
    if (!GetItemStorage().AddWeapon(item) || !GetCostumeManager().SetHeroineWeapon(heroine, item.id))
        return false;
    // Her values are worked out again with the new weapon.
    CBattleCommon::g_battleStatus.RecalcHeroine(heroine);
    return true;
}

bool GiveTechnique(const std::string& argument)
{
    int heroine = -1;
    int slot = -1;
    int row = -1;
    // The argument is "HEROINE SLOT ROW", where the row is that of the technique to be created.
    std::istringstream(argument) >> heroine >> slot >> row;
    const CommandItem item = CreateCommandItem(row, 1, false);
    if (!GetItemStorage().AddCommand(item))
        return false;
    // The slot takes the id of the new item, not its row; ReadEquipped gets back to the row
    // through the storage.
    CBattleCommon::g_battleStatus.SetEquipCommand(heroine, slot, item.id);
    CBattleCommon::ApplyEquipmentSet(0);
    return true;
}

bool MarkHelpSeen(const std::string&)
{
    // Sets all the bits of each word, so that every page of help counts as seen.
    std::ranges::fill(CBattleCommon::g_battleStatus.helpSeen, ~0u);
    return true;
}

bool GiveCostume(const std::string& argument)
{
    int heroine = -1;
    int slot = -1;
    int row = -1;
    std::istringstream(argument) >> heroine >> slot >> row;
    const CostumeItem item = CreateCostumeItem(row, 1, false);
    if (!GetItemStorage().AddCostume(item))
        return false;
    // Heroine and slot are both checked by at(), but only after the costume has gone into the
    // storage. As with the technique, the slot holds the id.
    CBattleCommon::g_battleStatus.heroines.at(heroine).costumes.at(slot) = item.id;
    CBattleCommon::g_battleStatus.RecalcHeroine(heroine);
    return true;
}

// "leader", "partner", "foe" for the oldest enemy, or an id.
const CMeka* FindPlayedUnit(const std::string& name)
{
    if (name == "leader" || name == "partner")
        return name == "leader" ? GetPlayerUnit() : GetPartnerUnit();
    // Whatever is none of the three names has to be a number and is looked up as the id of a unit.
    if (name != "foe")
        return CBattleCommon::FindBattleUnitById(std::stoi(name));
    // The first enemy in the list wins. If it is removed, "foe" means the next one from then on,
    // so two questions in a row may concern different units.
    for (const CMeka& unit : GetUnits())
        if (unit.GetSide() == Side::Enemy)
            return &unit;
    return nullptr;
}

template <int (*Get)(const CMeka&)>
std::string ReadUnit(const std::string& name)
{
    // The getter is a template argument, so each word about a unit is a plain function, and the
    // missing unit is dealt with here once for all of them.
    const CMeka* const unit = FindPlayedUnit(name);
    return unit ? std::to_string(Get(*unit)) : "none";
}

std::string CountBattleObjects(const std::string& name)
{
    constexpr std::pair<const char*, ObjectType> kTypes[] = {{"bullet", ObjectType::Bullet},
                                                             {"laser", ObjectType::Laser},
                                                             {"map", ObjectType::MapObject},
                                                             {"coin", ObjectType::Coin},
                                                             {"afterimage", ObjectType::Parts}};
    // A known name with no object answers 0, an unknown name "none".
    for (const auto& [typeName, type] : kTypes)
        if (name == typeName)
            return std::to_string(GetObjectsOfType(type).GetCount());
    return "none";
}

int GetUnitX(const CMeka& unit)
{
    return unit.m_nX;
}

int GetUnitHp(const CMeka& unit)
{
    return unit.m_combat.hp;
}

int GetUnitMotion(const CMeka& unit)
{
    return unit.m_motionNo;
}

int GetUnitMove(const CMeka& unit)
{
    // The number of the move counts only while one is being carried out; otherwise the answer is
    // -1, so an old number is not mistaken for a running move.
    return unit.IsInWaza() ? unit.m_nWazaNo : -1;
}

int GetUnitBurst(const CMeka& unit)
{
    // The bool becomes 1 or 0 and is printed that way; GetUnitCall does the same.
    return unit.IsBursting();
}

int GetUnitCall(const CMeka& unit)
{
    return unit.m_nLibidoState == LibidoState::Ready;
}

// How often a stage of the checker mode was cleared and played.
std::string ReadStagePlays(const std::string& stage)
{
    const CCheckerRecords& records = CCheckerRecords::GetInstance();
    return std::to_string(records.GetClearCount(std::stoi(stage))) + " of " +
           std::to_string(records.GetPlayCount(std::stoi(stage)));
}

// "own": the player's place; "best": his points; "shown": who is in the detail panel; else the name at that place.
std::string ReadRanking(const std::string& what)
{
    const CCheckerRecords& records = CCheckerRecords::GetInstance();
    const int stage = GetCurrentCheckerStage();
    // The records count places from 0, players from 1. That is why 1 is added to a place read here
    // and taken off one asked for below: "1" reads entry 0.
    if (what == "own")
        return std::to_string(records.GetOwnRank(stage) + 1);
    if (what == "best")
        return std::to_string(records.GetBestTotalPoint(stage));
    if (what != "shown")
        return host::ToUtf8(records.GetListEntry(stage, std::stoi(what) - 1).name);
    // The cast is unchecked and relies on the object under MenuType::Ranking being a CRankingMenu.
    // It is null while that menu does not exist.
    const auto* menu = static_cast<const CRankingMenu*>(GetMenuObject(MenuType::Ranking).Get());
    return menu ? host::ToUtf8(menu->GetDetail()->GetEntry().name) : "none";
}

// Plays as a beginner does: walks up to the nearest enemy, and keeps pressing the attack button there.
void SteerLeader()
{
    constexpr int kReach = 170;
    constexpr int kFramesPerPress = 8;
    const CMeka* const leader = GetPlayerUnit();
    // Without a leader, a HUD battle or an enemy the input is left as it is.
    const CMeka* const foe = leader && IsHudBattle() ? leader->ChooseNearestUnit(Side::Enemy, true) : nullptr;
    if (!foe)
        return;
    const int gap = foe->m_nX - leader->m_nX;
    // With a gap of -120 the enemy is within reach; the button is pressed in frame 16 and not in
    // 17 to 23. The pause makes the next press count as a new one.
    const bool strikes = std::abs(gap) < kReach && g_battleClock.frames % kFramesPerPress == 0;
    // Replaces what the player pressed for the first unit. The button belongs into held as well as
    // trigger, as with a real press.
    g_inputState.trigger[0] = strikes ? UnitButton::Attack : std::uint32_t{};
    // The direction is held even within reach, so the leader keeps facing and following the enemy.
    // A gap of 0 counts as left.
    g_inputState.held[0] = g_inputState.trigger[0] | (gap > 0 ? InputBit::Right : InputBit::Left);
}

// Whoever only wants to win taps the result away.
void PassResult()
{
    // Added to the other bits, so nothing pressed in the same frame is lost.
    if (GetBattleRewards().IsBusy())
        g_inputState.trigger[0] |= InputBit::Decide;
}

bool StartAutopilot(const std::string& argument)
{
    // Both steps go to the front of the list. PassResult is inserted second and therefore stands
    // before SteerLeader. With "watching" it is left out, and the result stays until someone
    // confirms it.
    g_frameSteps.insert(g_frameSteps.begin(), {"autopilot", SteerLeader});
    if (argument != "watching")
        g_frameSteps.insert(g_frameSteps.begin(), {"autopilot's result", PassResult});
    return true;
}

// Null without one of that name.
template <class Row>
const Row* FindRow(std::initializer_list<const std::vector<Row>*> tables, std::string_view name)
{
    // The tables are searched in the order given, so the first row of a name hides later ones. The
    // result points into the table, which must not change while it is used.
    for (const std::vector<Row>* table : tables)
        if (const auto row = std::ranges::find(*table, name, &Row::name); row != table->end())
            return &*row;
    return nullptr;
}

} // namespace

// A word gets its argument even when it has no use for it, so all rows share one signature. Names
// must be unique within this table and the field words, or the later row is never reached.
const std::vector<PlayWord> g_playWords = {
    {"state", [](const std::string&) { return GetStateName(g_nControllerState); }},
    {"wait", [](const std::string&) { return GetWaitName(g_nWaitWord); }},
    {"skip", [](const std::string&) { return std::to_string(g_nSkipLevel); }},
    {"script", [](const std::string&) { return host::ToUtf8(g_mainScript->m_strName); }},
    {"line", [](const std::string&) { return std::to_string(g_mainScript->m_nLine); }},
    {"result", [](const std::string&) { return std::to_string(g_mainScript->m_nRegisterA); }},
    {"flag", [](const std::string& number) { return std::to_string(GetScriptFlag(std::stoi(number))); }},
    {"map", ReadMap},
    {"cleared", ReadStagePlays},
    {"ranking", ReadRanking},
    {"setting", [](const std::string& number) { return std::to_string(g_settings.Word(std::stoi(number))); }},
    {"mouse",
     [](const std::string&) {
         return std::to_string(g_inputState.mouseX) + " " + std::to_string(g_inputState.mouseY);
     }},
    {"pixel", ReadPixel},
    {"slot", ReadSlotComment},
    {"file",
     [](const std::string& name) { return std::to_string(host::GetFileInfo(g_userDataFolder + name).has_value()); }},
    {"paced", [](const std::string&) { return std::to_string(GetFrameTimer().IsPaced()); }},
    {"music", ReadMusic},
    {"stand", ReadStandLook},
    {"pattern", ReadStandPattern},
    {"face", ReadFace},
    {"balloon", ReadBalloonTexts},
    {"objective",
     [](const std::string&) { return std::to_string(CScriptSequenceManager::GetInstance().GetCurrentSequenceNo()); }},
    {"quest",
     [](const std::string& id) { return std::to_string(CQuestManager::GetInstance().GetQuestState(std::stoi(id))); }},
    {"effect", ReadLoudness<g_ses>},
    {"loopvoice", ReadLoudness<g_loopVoices>},
    {"group", ReadGroupSpread},
    {"likeness", ReadLikeness},
    {"battle", [](const std::string&) { return m_opBattle ? std::to_string(g_battleMode) : "none"; }},
    {"gauges", CountGauges},
    {"foes", [](const std::string&) { return std::to_string(CBattleCommon::CountRemainingEnemies()); }},
    {"objects", CountBattleObjects},
    {"money", [](const std::string&) { return std::to_string(CBattleCommon::g_battleStatus.money); }},
    {"x", ReadUnit<GetUnitX>},
    {"hp", ReadUnit<GetUnitHp>},
    {"motion", ReadUnit<GetUnitMotion>},
    {"blow", ReadUnit<GetUnitMove>},
    {"burst", ReadUnit<GetUnitBurst>},
    {"callable", ReadUnit<GetUnitCall>},
    {"roles", ReadRoles},
    {"wears", ReadCostumes},
    {"outfit", ReadOutfit},
    {"held", ReadItemCounts<ItemPlace::Inventory>},
    {"stored", ReadItemCounts<ItemPlace::Storage>},
    {"level", ReadOfHeroine<&HeroineStatus::level>},
    {"experience", ReadOfHeroine<&HeroineStatus::experience>},
    {"stock", ReadOfHeroine<&HeroineStatus::libidoBoosts>},
    {"equipped", ReadEquipped},
    {"difficulty", [](const std::string&) { return std::to_string(GetGameLevel()); }},
    {"help", [](const std::string&) { return g_helpWindow ? std::to_string(g_helpWindow->GetPage()) : "none"; }},
    {"selected",
     [](const std::string&) { return std::to_string(g_characterBar ? g_characterBar->GetSelected() : -1); }},
    {"menu", [](const std::string&) { return std::to_string(g_currentMenuType); }},
    {"focus", [](const std::string&) { return std::to_string(g_focus ? g_focus->m_nId : -1); }},
};

// Orders have names of their own, apart from the words, and the same name need not mean the same
// thing: the word "line" reads the line of the script, the order "line" goes back in the backlog.
// "flag" does belong together, with the word reading what the order sets.
const std::vector<PlayOrder> g_playOrders = {
    {"boosts", GiveBoosts},    {"partner", ChoosePartner},  {"weapon", GiveWeapon},    {"technique", GiveTechnique},
    {"costume", GiveCostume},  {"start", StartScript},      {"set", ChangeSetting},    {"flag", ChangeFlag},
    {"window", SetWindowMode}, {"keep", KeepPicture},       {"rebuild", RebuildScene}, {"save", SaveGame},
    {"load", LoadGame},        {"back", StepBack},          {"line", ReturnToLine},    {"ahead", JumpToNextChoice},
    {"menu", OpenMenu},        {"switch", TurnOnHudSwitch}, {"overlay", ShowOverlay},  {"autopilot", StartAutopilot},
    {"veteran", MarkHelpSeen},
};

std::string ReadPlayWord(std::string_view name, const std::string& argument)
{
    const PlayWord* const row = FindRow({&g_playWords, &g_fieldPlayWords}, name);
    // Throws instead of answering, since a text such as "none" could be taken for a real answer to
    // a misspelt word.
    if (!row)
        throw std::runtime_error("nobody knows the word " + std::string(name));
    return row->read(argument);
}

bool RunPlayOrder(std::string_view name, const std::string& argument)
{
    const PlayOrder* const row = FindRow({&g_playOrders, &g_fieldPlayOrders}, name);
    // False stands both for an unknown order and for one that failed; the caller cannot tell them
    // apart.
    return row && row->run(argument);
}

std::string GetStateName(int state)
{
    return FindName(kStates, state);
}

std::string GetWaitName(int word)
{
    return FindName(kWaits, word);
}
