/*
 * Turns presses on the page of save slots into questions, notices and small changes of settings. A
 * press on a slot notes its row and slot in g_slotChoice; then the state of the game and
 * g_saveMenuMode decide which check it has to pass. Nothing is saved, loaded, exchanged or deleted
 * here: AskFirst gets a PendingConfirmation that tells what a yes stands for. Protection and the
 * opening of a comment take effect at once.
 */
#include "adv/menu/save/SaveMenuActions.h"

#include "adv/menu/CheckWindow.h"
#include "adv/menu/save/SaveInfo.h"
#include "adv/menu/save/SaveMenu.h"
#include "adv/menu/save/SaveMenuManager.h"
#include "adv/scene/message/Message.h"
#include "game/save/ConfigFile.h"
#include "game/save/SaveSlots.h"
#include "state/GlobalState.h"
#include "state/Settings.h"
#include "ui/SystemSounds.h"
#include "ui/text/String.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/Notices.h"
#include "ui/widgets/ScrollBar.h"

namespace
{

const GlobalState kState(g_saveMenuMode);

constexpr int kPageTops[] = {0, 24, 49, 74, 99}; // by tab

struct ModeButton
{
    SaveMenuMode mode;
    const char* prompt;
};

// From SystemButton::MoveSaves on.
constexpr ModeButton kModeButtons[] = {
    {SaveMenuMode::Move, "移動（入れ替え）するデータを選択してください"},
    {SaveMenuMode::Delete, "削除するデータを選択してください"},
    {SaveMenuMode::Comment, "コメントを編集するデータを選択してください"},
};

int GetSlot(int button)
{
    // With the page scrolled to slot 49, the third row gives 49 + 2 = 51.
    return g_settings.savePageTop + button - SystemButton::FirstSaveSlot;
}

// For the game manager, which acts on it after a yes.
int ChooseSlot(int button)
{
    // EditComment finds its row again by this position, so it is set before the mode is looked at.
    g_slotChoice.pagePosition = button - SystemButton::FirstSaveSlot;
    return g_slotChoice.slot = GetSlot(button);
}

// The file as it is now, whatever the row shows.
int LookAtSlot(int slot)
{
    // Negative means no save, 0 a damaged one, positive one that can be read.
    SaveHeader header;
    return ReadSaveSlotHeader(slot, header);
}

bool IsOnStory()
{
    return g_nControllerState & (ControllerState::Play | ControllerState::Auto);
}

bool RefuseSilently()
{
    PlaySystemSe(SystemSe::Fail);
    return false;
}

void CompleteMessage()
{
    if (g_messageText)
        g_messageText->ShowAll();
}

bool AskToSave(int slot, int confirmation)
{
    if (IsSlotProtected(slot))
        return Refuse("このデータは保護されています");
    // A damaged file (0) does not count as empty here.
    const bool isEmpty = LookAtSlot(slot) < 0;
    AskFirst(CheckKind::Save, confirmation, isEmpty);
    return true;
}

bool AskToLoad(int slot, int confirmation)
{
    if (LookAtSlot(slot) < 1)
        return Refuse(GetSlotName(slot) + "にはセーブされていません");
    AskFirst(CheckKind::Load, confirmation);
    return true;
}

bool AskToMove(int slot)
{
    if (IsSlotProtected(slot) || slot == g_slotChoice.moveSource)
        return RefuseSilently();
    if (g_slotChoice.moveSource >= 0)
    {
        AskFirst(CheckKind::MoveSave, PendingConfirmation::ExchangeSlots);
        return true;
    }
    // The first press just remembers its slot. It returns false although it was accepted: the
    // sound has been played here, and no question is open yet.
    ShowInfoMessage("移動（入れ替え）先のデータを選択してください", Notice::Lasting);
    g_slotChoice.moveSource = slot;
    PlaySystemSe(SystemSe::Select);
    return false;
}

// A damaged file can go, too.
bool AskToDelete(int slot)
{
    if (IsSlotProtected(slot) || LookAtSlot(slot) < 0)
        return RefuseSilently();
    AskFirst(CheckKind::DeleteSave, PendingConfirmation::DeleteSlot);
    return true;
}

bool EditComment(int slot)
{
    CSaveMenu* const row = FindSaveMenu(g_slotChoice.pagePosition);
    if (!row || IsSlotProtected(slot) || LookAtSlot(slot) < 1)
        return RefuseSilently();
    row->OpenCommentEdit();
    return true;
}

} // namespace

void EndSaveMenuMode()
{
    // In the normal mode a notice on the screen was not put up by a mode, so it stays.
    if (g_saveMenuMode != SaveMenuMode::Normal)
        CloseInfoMessage();
    g_saveMenuMode = SaveMenuMode::Normal;
}

bool PressSaveSlot(int button)
{
    const int slot = ChooseSlot(button);
    // Outside the menus a press saves, whatever g_saveMenuMode says.
    if (g_nControllerState != ControllerState::Menu)
    {
        CompleteMessage();
        return AskToSave(slot, PendingConfirmation::SaveFromStory);
    }
    switch (g_saveMenuMode)
    {
    case SaveMenuMode::Move:
        return AskToMove(slot);
    case SaveMenuMode::Delete:
        return AskToDelete(slot);
    case SaveMenuMode::Comment:
        return EditComment(slot);
    case SaveMenuMode::Normal:
        break;
    }
    return g_currentMenuType == MenuType::Save ? AskToSave(slot, PendingConfirmation::SaveFromMenu)
                                               : AskToLoad(slot, PendingConfirmation::LoadFromMenu);
}

bool TurnToSavePage(int button)
{
    if (!g_scrollBar || !g_saveMenuManager)
        return false;
    // The third tab asks for slot 49 at the top. The setting takes the position that the bar
    // reports back, and has to be written before Refresh, which compares it with what the rows
    // show.
    g_scrollBar->SetPosition(kPageTops[button - SystemButton::FirstSaveTab]);
    g_settings.savePageTop = g_scrollBar->GetPosition();
    g_saveMenuManager->Refresh();
    return true;
}

bool ToggleSaveMenuMode(int button)
{
    // The button's distance from MoveSaves is the index, so kModeButtons has to keep the order of
    // the buttons.
    const auto& [mode, prompt] = kModeButtons[button - SystemButton::MoveSaves];
    if (g_saveMenuMode == mode)
    {
        EndSaveMenuMode();
        return true;
    }
    ShowInfoMessage(prompt, Notice::Lasting);
    g_saveMenuMode = mode;
    // Forgets a source chosen earlier, so that the next slot pressed in the move mode is a source
    // again.
    g_slotChoice.moveSource = -1;
    return true;
}

void LoadFromSaveBar(int button)
{
    if (!IsOnStory() || g_nWaitWord & WaitWord::Menu)
        return;
    CompleteMessage();
    if (AskToLoad(ChooseSlot(button), PendingConfirmation::LoadFromStory))
        PlaySystemSe(SystemSe::Select);
}

void ToggleSlotProtection(int button)
{
    if (!IsOnStory() && g_currentMenuType != MenuType::Save && g_currentMenuType != MenuType::Load)
        return;
    // GetSlot, not ChooseSlot: g_slotChoice keeps the slot that it already holds.
    const int slot = GetSlot(button);
    // Slots from FirstAuto on stop here, so slotProtected is changed for lower ones only.
    if (slot >= SaveSlot::FirstAuto)
    {
        ShowInfoMessage("このデータの保護は解除できません");
        PlaySystemSe(SystemSe::Fail);
        return;
    }
    g_settings.slotProtected[slot] = !g_settings.slotProtected[slot];
    SaveConfigFileSoon();
    RefreshFocusedSaveInfo();
    PlaySystemSe(SystemSe::Select);
}
