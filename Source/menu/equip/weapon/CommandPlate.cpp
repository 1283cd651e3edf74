/*
 * Paints a technique's data into a picture ahead of time, so that drawing only puts up that
 * picture and lays the glow and the new mark over it. What is shown is fixed by the view given at
 * construction; Refresh looks the technique up again and repaints, which picks up a changed cost,
 * attack or power-up. The new mark is not part of the picture: it is worked out at construction
 * and again in UpdateNewMark, and depends on the mode of the weapon menu.
 */
#include "menu/equip/weapon/CommandPlate.h"

#include "adv/menu/MenuTable.h"
#include "base/FloatRect.h"
#include "base/Format.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemAccess.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "menu/common/ItemText.h"
#include "menu/common/MenuKit.h"
#include "menu/equip/items/EquipKit.h"
#include "menu/equip/weapon/WeaponScreen.h"
#include "ui/SystemFonts.h"

namespace
{

constexpr MenuPart kPlate{1};
constexpr MenuPart kEmptyPlate{25};
constexpr int kSlotKinds = 13;
constexpr int kRarityFrame = 6;
constexpr Point kNewMarkOffset{-12, -8};
constexpr std::uint32_t kGlowColor = 0xC08040;

// By the slot that the technique fits; the chains share frame 0.
constexpr int kSlotKindFrames[CommandSlot::Count] = {0, 0, 0, 0, 0, 0, 2, 3, 0, 0, 0, 0, 0, 0, 2, 3, 4, 5, 6, 7, 8};

bool IsSlot(int slot)
{
    return slot >= 0 && slot < CommandSlot::Count;
}

// A slot within a chain stands for the chain's first slot, so Ground + 2 gives Ground; a slot
// outside both chains is its own category.
int GetCategory(int slot)
{
    for (const int chain : {CommandSlot::Ground, CommandSlot::Air})
        if (slot >= chain && slot < chain + CommandSlot::ChainLength)
            return chain;
    return slot;
}

bool IsPickingInWeaponMenu()
{
    const auto* menu = dynamic_cast<const WeaponScreen*>(GetMenuObject(MenuType::Weapon).Get());
    return menu && menu->GetMode() != WeaponScreen::Mode::Main;
}

} // namespace

// IsNew reads m_view, which works because m_view is declared before m_bNewMark and so is
// initialised first.
CCommandPlate::CCommandPlate(int priority, int x, int y, const CommandView& view) : m_view(view), m_bNewMark(IsNew())
{
    m_nPriority = priority;
    SetPos(x, y);
    // The size must be known before Refresh, which makes the picture in the object's own size; the
    // empty plate takes its size from kPlate too.
    TakePartSize(*this, kPlate);
    Refresh();
}

// While the player picks, the mark is the technique's own; otherwise it says that new ones wait for this slot.
bool CCommandPlate::IsNew() const
{
    const ITEMSTORAGE& items = GetItemStorage();
    if (IsPickingInWeaponMenu())
        return GetItemAccess().FindCommand(m_view.item, ItemPlace::Either).isNew != 0;
    if (!IsSlot(m_view.slot))
        return items.HasNewCommandOf(m_view.heroine) || items.HasNewSharedCommand();
    return items.HasNewCommandOfCategory(m_view.heroine, GetCategory(m_view.slot));
}

void CCommandPlate::Refresh()
{
    CSurface* picture = StartPictureOfOwnSize(*this, m_view.hasCommand ? kPlate : kEmptyPlate);
    if (picture && m_view.hasCommand && m_view.item >= 0)
        Paint(*picture, GetItemAccess().FindCommand(m_view.item, ItemPlace::Either));
}

void CCommandPlate::Paint(CSurface& picture, const CommandItem& command) const
{
    const CommandRow* row = GetCommandData(command.row);
    const int category = row ? row->category : -1;
    // Without a slot in the view, the cost is tested against the slot that the technique is made
    // for.
    const int slot = IsSlot(m_view.slot) ? m_view.slot : category;
    const bool isTooDear = m_view.checksCapacity &&
                           GetItemStorage().CanEquipCommand(command, m_view.heroine, slot) == ITEMSTORAGE::TooExpensive;

    DrawMenuText(picture, SystemFont::System16, GetItemRecord(ItemKind::Command, command.row), 90, 0, 0);
    DrawRarityFrame(picture, command, kRarityFrame, 1, 0);
    DrawItemPicture(picture, ItemKind::Command, command.row, 25, 19);
    DrawMenuValue(picture, Format("%2d", command.cost), 89, 19, isTooDear);
    DrawPowerupSlots(picture, command, 163, 24);
    // The check keeps a technique without a row, whose category is -1, from reading before the
    // table; it gets frame 0.
    DrawMenuPart(picture, {kSlotKinds, IsSlot(category) ? kSlotKindFrames[category] : 0}, 54, -1);
    DrawValueNumber(picture, 335, 29, 0, command.attack);
}

void CCommandPlate::Draw(CSurface& target, int x, int y)
{
    DrawPicture(*this, target, x, y);
    const Rect area = GetObjectRect(*this, x, y);
    if (m_bHighlight)
        target.FillRect(ToFloat(area), kGlowColor, DrawMode::AlphaAdd, m_nHighlightAlpha);
    if (m_bNewMark)
        DrawNewMark(target, area.left + kNewMarkOffset.x, area.top + kNewMarkOffset.y);
}

bool CCommandPlate::HitTestPixel(int x, int y) const
{
    return GetObjectRect(*this).Contains(x, y);
}
