#include "ui/text/TextKind.h"

#include "state/SystemData.h"
#include "ui/Object.h"
#include "ui/Units.h"

#include <bit>
#include <iterator>

namespace
{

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
    {Layer::Message, 180215, 3, true, 6, Unscaled},           // Message
    {Layer::Message, 180215, 3, false, 6, Unscaled},          // Complete
    {Layer::Message, 180215, 3, false, 6, Unscaled},          // Measure
    {Layer::Message, 180209, 8, false, 6, ScaleWindowFrames}, // Name
    {Layer::Ui, 200222, 9, false, 6, MenuFrames},             // Choice
    {Layer::Ui, 200222, 3, false, 6, MenuFrames},             // Backlog
    {Layer::Ui, 200230, 10, false, 6, MenuFrames},            // Help
    {Layer::Ui, 200228, 11, false, 6, MenuFrames},            // Notice
    {Layer::Ui, 200222, 13, false, 1, Unscaled},              // SlotTag
    {Layer::Ui, 200222, 14, false, 1, Unscaled},              // SlotComment
    {Layer::Ui, 200222, 15, false, 1, Unscaled},              // SlotDate
    {Layer::Ui, 200222, 16, false, 1, Unscaled},              // SlotNoData
    {Layer::Ui, 200233, 17, false, 6, MenuFrames},            // SaveEvent
    {Layer::Ui, 200233, 18, false, 6, MenuFrames},            // SaveMessage
    {Layer::Ui, 200233, 19, false, 6, MenuFrames},            // SaveDate
    {Layer::Ui, 200233, 20, false, 6, MenuFrames},            // SaveHint
    {Layer::Ui, 200233, 21, false, 6, MenuFrames},            // EventInfo
    {Layer::Ui, 200222, 12, false, 6, MenuFrames},            // Setting
    {Layer::Ui, 200233, 22, false, 6, MenuFrames},            // Box
    {Layer::Ui, 200222, 3, true, 6, Unscaled},                // Sample
};

constexpr int kNameInFront = 180217;

} // namespace

TextLook GetTextLook(std::uint32_t kind)
{
    const std::size_t bit = std::countr_zero(kind);
    const KindRow& row = kKinds[bit < std::size(kKinds) ? bit : 0];
    const bool isInFront = kind == TextKind::Name && g_systemData.nameInFront;
    return {row.layer, isInFront ? kNameInFront : row.priority, row.fontSize, row.isTyped, row.scale(row.fadeFrames)};
}
