#pragma once

#include "sampledata/art/Drawing.h"
#include "sampledata/sprite/SpriteText.h"

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace sampledata
{

// How somebody looks for a moment.
struct PortraitLook
{
    std::string expression;
    int lids = 0; // 0 open, 1 half closed, 2 closed
    int jaw = 0;  // 0 at rest, 1 and 2 wider and wider
};

// Somebody of the story as she is seen from near: a drawing in Pictures/Figures/ with a group for each form of her
// eyes, mouth and brows. Expressions.txt, beside the drawings, says which ones make an expression. Any thread.
class Portrait
{
public:
    Portrait(const SpriteReader& read, const std::string& name);

    static std::string GetSource(const std::string& name) { return "Pictures/Figures/" + name + ".svg"; }

    // With her foot at `foot`, `scale` times as large as drawn.
    void Paint(paint::Picture& picture, PointF foot, float scale, const PortraitLook& look) const;

    // With the square around her face in the middle of another one. How near she is does not depend on the drawing.
    void PaintFace(paint::Picture& picture, PointF middle, float side, const PortraitLook& look) const;

    PointF GetSize() const { return m_drawing.GetSize(); }
    bool HasFace() const { return m_drawing.Has("face"); } // the square
    // In the drawing: the middle of the screen's lower edge. What lies below it is seen when she stands higher.
    PointF GetFoot() const;
    // In the order of the list.
    const std::vector<std::string>& GetExpressions() const { return m_order; }
    // Around all groups of some kinds ("eyes", "brows") in the drawing; empty without any.
    RectF GetArea(std::initializer_list<std::string_view> kinds) const;
    // The groups that an expression shows, without those of some kinds: the same for expressions that differ only
    // there.
    std::string GetRest(const std::string& expression, std::initializer_list<std::string_view> kinds) const;

private:
    struct Expression
    {
        std::vector<std::string> parts; // ids of groups
        std::vector<std::string> lids;  // instead of the open eyes: half closed, closed
        std::vector<std::string> jaw;   // instead of the mouth at rest: wider, widest
    };

    using Groups = std::map<std::string, std::set<std::string>, std::less<>>; // "eyes": "eyes-open", "eyes-closed"

    static Groups FindGroups(const std::string& svg);
    // The group that each kind shows.
    std::map<std::string, std::string> ChooseGroups(const PortraitLook& look) const;
    std::string MakeStyle(const PortraitLook& look) const;

    std::string m_name;
    Drawing m_drawing;
    Groups m_groups;
    std::map<std::string, Expression> m_expressions;
    std::vector<std::string> m_order;
};

} // namespace sampledata
