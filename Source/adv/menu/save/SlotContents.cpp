/*
 * Reads the head of a slot's file once, on construction, and turns it into the texts, the colour
 * and the picture that stand for the slot.
 */
#include "adv/menu/save/SlotContents.h"

#include "base/Format.h"
#include "engine/graphics/SurfaceManager.h"
#include "game/save/SaveSlots.h"
#include "state/PersistentTables.h"
#include "state/StateKeys.h"

// header has to be declared before result: members are initialised in that order, and the read
// that gives result fills header.
SlotContents::SlotContents(int slot) : result(ReadSaveSlotHeader(slot, header)) {}

const char* SlotContents::GetEmptyText() const
{
    return result == 0 ? "<<　データ異常　>>" : "<<　ＮＯ　ＤＡＴＡ　>>";
}

std::string SlotContents::GetDate() const
{
    const CMapData& map = header.texts;
    return Format("%d/%02d/%02d %02d:%02d:%02d", map.GetInt(key::SaveYear), map.GetInt(key::SaveMonth),
                  map.GetInt(key::SaveDay), map.GetInt(key::SaveHour), map.GetInt(key::SaveMinute),
                  map.GetInt(key::SaveSecond));
}

std::string SlotContents::GetComment(int limit, bool forEditing) const
{
    return FormatSaveComment(header.texts.GetString(key::Message), limit, forEditing);
}

std::uint32_t SlotContents::GetTextColor(SystemColor nobody) const
{
    const int character = header.texts.GetInt(key::Character, -1);
    // A save without a speaker gives -1; a number beyond the colour table is treated alike.
    const bool isKnown = character >= 0 && character < g_charColorTable.GetCount();
    return isKnown ? GetCharTextColorNo(character) : GetSystemColor(nobody);
}

std::shared_ptr<CSurface> MakeThumbnail(std::span<const std::uint32_t> pixels, int width, int height)
{
    // 64 bits keep the product from overflowing; 160 by 120 needs exactly 19200 pixels.
    if (width <= 0 || height <= 0 || std::ssize(pixels) != std::int64_t{width} * height)
        return nullptr;
    const std::shared_ptr<CSurface> thumbnail = CreateSurfaceShared(width, height, SurfaceType::Texture);
    return thumbnail && thumbnail->CopyToPixels(pixels) ? thumbnail : nullptr;
}
