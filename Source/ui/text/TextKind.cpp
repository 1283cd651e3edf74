/*
 * Looks up how a kind of text is shown. The lowest bit of the kind picks a row of a constant
 * table, and the current settings then adjust the row's priority and fade. Nothing is cached, so
 * each call answers for the settings of that moment, and a caller that keeps the result keeps the
 * old values.
 */
#include "ui/text/TextKind.h"

#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/Object.h"
#include "ui/Units.h"

#include <bit>
#include <iterator>

namespace
{

// Rows stand in the order of the TextKind bits. A new kind needs its row at the matching place, or
// all kinds behind it take the look of a neighbour.
struct KindRow
{
    std::uint32_t layer;
    int priority;
    int fontSize;
    bool isTyped;
    int fadeFrames;
    int (*scale)(int frames); // by the speed setting that its fade follows
};

int Unscaled(int frames)
{
    return frames;
}

// By bit of the kind.
constexpr KindRow kKinds[] = {
    {Layer::Message, DrawPriority::MessageText, 3, true, 6, Unscaled},        // Message
    {Layer::Message, DrawPriority::MessageText, 3, false, 6, Unscaled},       // Complete
    {Layer::Message, DrawPriority::MessageText, 3, false, 6, Unscaled},       // Measure
    {Layer::Message, DrawPriority::NameText, 8, false, 6, ScaleWindowFrames}, // Name
    {Layer::Ui, DrawPriority::MenuText, 9, false, 6, MenuFrames},             // Choice
    {Layer::Ui, DrawPriority::MenuText, 3, false, 6, MenuFrames},             // Backlog
    {Layer::Ui, DrawPriority::HelpText, 10, false, 6, MenuFrames},            // Help
    {Layer::Ui, DrawPriority::InfoText, 11, false, 6, MenuFrames},            // Notice
    {Layer::Ui, DrawPriority::MenuText, 13, false, 1, Unscaled},              // SlotTag
    {Layer::Ui, DrawPriority::MenuText, 14, false, 1, Unscaled},              // SlotComment
    {Layer::Ui, DrawPriority::MenuText, 15, false, 1, Unscaled},              // SlotDate
    {Layer::Ui, DrawPriority::MenuText, 16, false, 1, Unscaled},              // SlotNoData
    {Layer::Ui, DrawPriority::BoxText, 17, false, 6, MenuFrames},             // SaveEvent
    {Layer::Ui, DrawPriority::BoxText, 18, false, 6, MenuFrames},             // SaveMessage
    {Layer::Ui, DrawPriority::BoxText, 19, false, 6, MenuFrames},             // SaveDate
    {Layer::Ui, DrawPriority::BoxText, 20, false, 6, MenuFrames},             // SaveHint
    {Layer::Ui, DrawPriority::BoxText, 21, false, 6, MenuFrames},             // EventInfo
    {Layer::Ui, DrawPriority::MenuText, 12, false, 6, MenuFrames},            // Setting
    {Layer::Ui, DrawPriority::BoxText, 22, false, 6, MenuFrames},             // Box
    {Layer::Ui, DrawPriority::MenuText, 3, true, 6, Unscaled},                // Sample
};

} // namespace

TextLook GetTextLook(std::uint32_t kind)
{
    // Choice, 0x10, has bit 4 and so the fifth row. A kind of 0 gives 32, which is past the table
    // and falls back to the row of Message, as does a bit without a row.
    const std::size_t bit = std::countr_zero(kind);
    const KindRow& row = kKinds[bit < std::size(kKinds) ? bit : 0];
    const bool isInFront = kind == TextKind::Name && g_systemData.nameInFront;
    return {row.layer, isInFront ? DrawPriority::NameTextInFront : row.priority, row.fontSize, row.isTyped,
            row.scale(row.fadeFrames)};
}

const SystemData::FontSize& GetFontSize(std::uint32_t kind)
{
    // The number is an index into fontSizes, which needs entries up to the highest in the table,
    // 22.
    return g_systemData.fontSizes[GetTextLook(kind).fontSize];
}
