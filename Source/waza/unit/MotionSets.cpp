#include "waza/unit/MotionSets.h"

#include "dressup/model/DressUpUnit.h"
#include "engine/platform/file/Pack.h"
#include "waza/asset/MotionGroupManager.h"
#include "waza/unit/MekaGroup.h"

namespace
{

using Sets = std::array<CAnvelt, MekaAssets::kMotionSets>;

// These values index the returned array, so their order is part of what callers receive.
enum : int
{
    kStanding,
    kWalking,
    kDashing,
    kJumping,
    kBeingHit,
    kLying,
    kGettingUp,
};

// Rows may share a set and add to it one after another. With an empty type list, as for
// BackRollingEx, an empty slot adds nothing.
struct ModelSlot
{
    int set;
    int slot;
    std::vector<int> motionTypes; // that stand in for a move
};

// clang-format off
const ModelSlot kModelSlots[] = {
    {kStanding, MotionSlot::Stand, {0}},
    {kStanding, MotionSlot::Guard, {34, 35}},
    {kStanding, MotionSlot::GuardEnd, {34, 35}},
    {kWalking, MotionSlot::Walk1, {2}},
    {kWalking, MotionSlot::Walk2, {3}},
    {kDashing, MotionSlot::DashStart, {4, 7}},
    {kDashing, MotionSlot::Dash, {5}},
    {kDashing, MotionSlot::BackDash, {8}},
    {kDashing, MotionSlot::DashEnd, {6, 9}},
    {kDashing, MotionSlot::FrontRolling, {10}},
    {kDashing, MotionSlot::BackRolling, {11}},
    {kDashing, MotionSlot::BackStep, {11}},
    {kDashing, MotionSlot::BackRollingEx, {}},
    {kDashing, MotionSlot::JumpEx, {}},
    {kJumping, MotionSlot::Landing, {17}},
    {kJumping, MotionSlot::JumpStart, {12}},
    {kJumping, MotionSlot::JumpForward, {13}},
    {kJumping, MotionSlot::Jump, {14, 16}},
    {kJumping, MotionSlot::JumpBack, {15}},
    {kBeingHit, MotionSlot::Recoil, {18, 19, 20, 21}},
    {kBeingHit, MotionSlot::RecoilEnd, {33}},
    {kBeingHit, MotionSlot::KnockAway, {22, 25, 32}},
    {kBeingHit, MotionSlot::KnockAwaySide, {23, 25, 32}},
    {kBeingHit, MotionSlot::KnockAwayUp, {24, 25, 32}},
    {kBeingHit, MotionSlot::KnockAwayDown, {23, 25, 32}},
    {kLying, MotionSlot::DownFaceUp, {26, 27, 28}},
    {kLying, MotionSlot::DownFaceDown, {29, 30, 31}},
    {kGettingUp, MotionSlot::WakeUpFaceUp, {28}},
    {kGettingUp, MotionSlot::WakeUpFaceDown, {31}},
};

// A sprite has a dash in eight directions, each as three animations in a row: start, run and stop.
constexpr int kDashDirections = 8;
// With the starts at 5, the next direction starts at 8, and the last stop is 7 + 7 * 3 = 28.
constexpr int kDashAnimes = 3;

struct SpriteSlot
{
    int set;
    int slot;
    int firstDashAnime; // that stands in for a move; -1 none
};

constexpr SpriteSlot kSpriteSlots[] = {
    {kStanding, MotionSlot::Stand, -1},
    {kWalking, MotionSlot::Walk1, -1},
    {kWalking, MotionSlot::Walk2, -1},
    {kDashing, MotionSlot::DashStart, 5},
    {kDashing, MotionSlot::Dash, 6},
    {kDashing, MotionSlot::BackDash, -1},
    {kDashing, MotionSlot::DashEnd, 7},
    {kGettingUp, MotionSlot::WakeUpFaceUp, -1},
    {kGettingUp, MotionSlot::WakeUpFaceDown, -1},
};

// `frames` is a count from 0: 7 stands for frames 0 to 6.
struct SpriteFrames
{
    int set;
    int anime;
    int frames;
};

constexpr SpriteFrames kSpriteFrames[] = {
    {kJumping, 32, 1}, {kJumping, 33, 1}, {kJumping, 34, 7},
    {kBeingHit, 35, 1}, {kBeingHit, 36, 1}, {kBeingHit, 37, 2}, {kBeingHit, 38, 2}, {kBeingHit, 39, 8},
    {kBeingHit, 40, 1},
    {kLying, 41, 1}, {kLying, 42, 1}, {kLying, 44, 1}, {kLying, 45, 1},
};
// clang-format on

// False for an empty slot.
bool AddSlotMove(CAnvelt& set, const MekaMotionSlot& slot)
{
    set.AddWaza(slot.group, slot.waza);
    return !slot.IsEmpty();
}

void AddWalkMotions(CAnvelt& set, const CMekaGroup& group)
{
    // The first null ends the list, so an entry behind a gap would not be reached.
    for (int i = 0; const MekaWalkMotion* walk = group.GetWalkMotion(i); ++i)
    {
        for (const int waza : walk->waza)
            set.AddWaza(walk->group, waza);
    }
}

// Adds nothing when the name is empty, the manager does not exist or the motion is not found.
void AddMotionFile(CAnvelt& set, const std::string& name)
{
    int group = -1;
    int index = -1;
    if (!name.empty() && g_motionGroupManager && g_motionGroupManager->FindMotion(name, &group, &index))
        set.AddMotion(group, index);
}

void FillForModel(Sets& sets, const CMekaGroup& group)
{
    CDressUpUnit model(nullptr); // only its list of motions is read
    model.Load(g_contentPack.get(), group.unitName);
    for (const ModelSlot& row : kModelSlots)
    {
        if (AddSlotMove(sets[row.set], group.GetMotionSlot(row.slot)))
            continue;
        for (const int type : row.motionTypes)
            AddMotionFile(sets[row.set], model.GetMotionFileName(type));
    }
    AddWalkMotions(sets[kWalking], group);
}

void FillForSprite(Sets& sets, const CMekaGroup& group, int spriteGroup)
{
    for (const SpriteSlot& row : kSpriteSlots)
    {
        // AddSlotMove has to stay the left operand, since rows with -1 must still add their move.
        if (AddSlotMove(sets[row.set], group.GetMotionSlot(row.slot)) || row.firstDashAnime < 0)
            continue;
        // For DashStart this gives animations 5, 8, 11 and so on up to 26, with frame 0 of each.
        for (int direction = 0; direction < kDashDirections; ++direction)
            sets[row.set].AddSprite(spriteGroup, row.firstDashAnime + direction * kDashAnimes, 0);
    }
    // These frames go in whatever the motion slots hold.
    for (const SpriteFrames& row : kSpriteFrames)
    {
        for (int frame = 0; frame < row.frames; ++frame)
            sets[row.set].AddSprite(spriteGroup, row.anime, frame);
    }
    AddWalkMotions(sets[kWalking], group);
}

} // namespace

Sets MakeMotionSets(const CMekaGroup& group)
{
    Sets sets;
    for (CAnvelt& set : sets)
        set.InitWazaFlags();
    // The model wins when a group has both. Status data may be null, and a negative sprite group
    // means no sprite.
    if (!group.unitName.empty())
        FillForModel(sets, group);
    else if (group.m_pStatusData && group.m_pStatusData->spriteGroup >= 0)
        FillForSprite(sets, group, group.m_pStatusData->spriteGroup);
    return sets;
}
