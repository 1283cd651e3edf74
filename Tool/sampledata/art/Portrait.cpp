/*
 * Shows one of many faces from a single SVG drawing by switching its groups on and off with a
 * style sheet. The constructor collects the group ids by kind and reads the list of expressions.
 * For each look, ChooseGroups picks one group per kind, MakeStyle turns the choice into CSS, and
 * Paint or PaintFace hands that to the drawing together with a place and a scale. The const
 * methods change no member.
 */
#include "sampledata/art/Portrait.h"

#include <algorithm>
#include <stdexcept>

namespace sampledata
{
namespace
{

// Groups of one kind take turns.
std::string GetKind(const std::string& group)
{
    // "eyes-open" gives "eyes". Without a dash, find returns npos and the whole name is the kind.
    return group.substr(0, group.find('-'));
}

} // namespace

// A plain text search, not an XML parse. Ids without a dash, such as "face", are left out, so the
// style never hides them.
Portrait::Groups Portrait::FindGroups(const std::string& svg)
{
    constexpr std::string_view id = "id=\"";
    Groups groups;
    for (std::size_t from = svg.find(id); from != svg.npos; from = svg.find(id, from))
    {
        from += id.size();
        const std::string name = svg.substr(from, svg.find('"', from) - from);
        if (name.find('-') != name.npos)
            groups[GetKind(name)].insert(name);
    }
    return groups;
}

Portrait::Portrait(const SpriteReader& read, const std::string& name)
    : m_name(name), m_drawing(read(GetSource(name)), GetSource(name)), m_groups(FindGroups(read(GetSource(name))))
{
    for (const SpriteLine& line : ReadSpriteText(read, "Pictures/Figures/Expressions.txt"))
    {
        SpriteWords words(line);
        m_order.push_back(words.Word("an expression"));
        Expression& expression = m_expressions[m_order.back()];
        std::vector<std::string>* parts = &expression.parts;
        // A line reads like: name, groups, "lids" and two groups, "jaw" and two groups. The two
        // keywords only redirect `parts`, and the words after them land in the new list.
        while (!words.IsAtEnd())
        {
            if (words.Take("lids"))
                parts = &expression.lids;
            else if (words.Take("jaw"))
                parts = &expression.jaw;
            else
                parts->push_back(words.Word("a group"));
        }
        // ChooseGroups indexes these lists with a look's number less one, so both 1 and 2 must be
        // there.
        if (expression.lids.size() != 2 || expression.jaw.size() != 2)
            words.Fail("lids and jaw need two groups each");
    }
}

std::map<std::string, std::string> Portrait::ChooseGroups(const PortraitLook& look) const
{
    const auto expression = m_expressions.find(look.expression);
    if (expression == m_expressions.end())
        throw std::runtime_error("Pictures/Figures/Expressions.txt has no expression " + look.expression);
    // A copy, since lids and jaw are appended to it. Being last, they replace the expression's own
    // eyes or mouth in `shown`, which keeps one group per kind.
    std::vector<std::string> parts = expression->second.parts;
    if (look.lids > 0)
        parts.push_back(expression->second.lids.at(look.lids - 1));
    if (look.jaw > 0)
        parts.push_back(expression->second.jaw.at(look.jaw - 1));

    std::map<std::string, std::string> shown;
    for (const std::string& part : parts)
    {
        const auto groups = m_groups.find(GetKind(part));
        if (groups == m_groups.end())
            continue; // somebody without it
        if (!groups->second.contains(part))
            throw std::runtime_error(GetSource(m_name) + " has no group " + part + ", which the expression " +
                                     look.expression + " shows");
        shown[groups->first] = part;
    }
    return shown;
}

// Names every group of a chosen kind, one to show and the rest to hide. Kinds that the expression
// doesn't mention stay as drawn.
std::string Portrait::MakeStyle(const PortraitLook& look) const
{
    std::string style;
    for (const auto& [kind, part] : ChooseGroups(look))
        for (const std::string& group : m_groups.at(kind))
            style += "#" + group +
                     (group == part ? "{display:inline!important;visibility:visible!important}"
                                    : "{display:none!important}");
    return style;
}

// The map sorts by kind, so two expressions give equal strings even if their lines list the groups
// in a different order.
std::string Portrait::GetRest(const std::string& expression, std::initializer_list<std::string_view> kinds) const
{
    std::string rest;
    for (const auto& [kind, part] : ChooseGroups({.expression = expression}))
        if (std::ranges::find(kinds, kind) == kinds.end())
            rest += part + ' ';
    return rest;
}

RectF Portrait::GetArea(std::initializer_list<std::string_view> kinds) const
{
    RectF whole;
    for (const std::string_view kind : kinds)
    {
        const auto groups = m_groups.find(kind);
        if (groups == m_groups.end())
            continue;
        for (const std::string& group : groups->second)
        {
            // Forced visible for the measurement, as a group may be hidden in the drawing.
            const RectF area =
                m_drawing.GetArea(group, "#" + group + "{display:inline!important;visibility:visible!important}");
            // The first area is taken as it is; joined with the empty start, it would be stretched
            // towards that one's corner.
            whole = whole.IsEmpty() ? area
                                    : RectF{std::min(whole.left, area.left), std::min(whole.top, area.top),
                                            std::max(whole.right, area.right), std::max(whole.bottom, area.bottom)};
        }
    }
    return whole;
}

// A drawing of 600 x 900 has its foot at (300, 720), one of 600 x 500 at (300, 500).
PointF Portrait::GetFoot() const
{
    constexpr float kScreenHeight = 720;
    const PointF size = GetSize();
    return {size.x / 2, std::min(size.y, kScreenHeight)};
}

void Portrait::Paint(paint::Picture& picture, PointF foot, float scale, const PortraitLook& look) const
{
    const PointF drawn = GetFoot();
    m_drawing.Paint(picture, {foot.x - drawn.x * scale, foot.y - drawn.y * scale}, scale, MakeStyle(look));
}

void Portrait::PaintFace(paint::Picture& picture, PointF middle, float side, const PortraitLook& look) const
{
    // The scale divides by the width of this group, so the drawing must have it; HasFace tells. A
    // face 240 wide and a side of 96 give 0.4.
    const RectF face = m_drawing.GetArea("face");
    const float scale = side / face.Width();
    const PointF center{(face.left + face.right) / 2, (face.top + face.bottom) / 2};
    m_drawing.Paint(picture, {middle.x - center.x * scale, middle.y - center.y * scale}, scale, MakeStyle(look));
}

} // namespace sampledata
