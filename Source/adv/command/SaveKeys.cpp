/*
 * Watches the two keys from the settings while the story runs, and turns a press into either a
 * question about slot 0 or a notice that says why it is refused. The choice is left in
 * g_slotChoice, and AskFirst takes over from there.
 */
#include "adv/command/SaveKeys.h"

#include "adv/menu/CheckWindow.h"
#include "adv/scene/message/Message.h"
#include "engine/platform/file/MapData.h"
#include "game/GameManager.h"
#include "game/save/SaveSlots.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/text/String.h"
#include "ui/widgets/Notices.h"

namespace
{

constexpr int kSlot = 0;

bool IsPressed(int key)
{
    // A setting of 0 or less means no key. The test must precede the cast, which would turn -1
    // into key 255.
    return key > 0 && g_inputState.IsKeyPressed(static_cast<std::uint8_t>(key));
}

void AskAboutSlot(int checkKind, int confirmation)
{
    if (g_messageText)
        g_messageText->ShowAll();
    // The other fields fall back to their defaults, so nothing of an earlier choice remains when
    // AskFirst runs.
    g_slotChoice = {.slot = kSlot};
    AskFirst(checkKind, confirmation);
}

} // namespace

void UpdateSaveKeys()
{
    if (!(g_nControllerState & (ControllerState::Play | ControllerState::Auto)))
        return;
    // Saving wins when both keys are pressed in the same frame.
    const bool isSaving = IsPressed(g_settings.saveMenuKey);
    if (!isSaving && !IsPressed(g_settings.loadMenuKey))
        return;

    SaveHeader header;
    // CanSave governs loading as well, while the slot's protection stops only saving.
    if (!GetGameManager().CanSave())
        Refuse(g_stateMap.GetInt(key::PanelsHidden) ? "自由行動中は使用できません"
                                                    : g_stateMap.GetString(key::SaveDisabledMessage));
    else if (isSaving && g_settings.slotProtected[kSlot])
        Refuse("このデータは保護されています");
    else if (isSaving)
        AskAboutSlot(CheckKind::Save, PendingConfirmation::SaveFromStory);
    else if (ReadSaveSlotHeader(kSlot, header) < 0)
        Refuse(GetSlotName(kSlot) + "にはセーブされていません");
    else
        AskAboutSlot(CheckKind::Load, PendingConfirmation::LoadFromStory);
}
