/*
 * Pairs each body event type with a function that makes a new work for it, and hands the pairs
 * over in one call. Most rows use MakeWork with the class alone; the int and double variants share
 * a template.
 */
#include "battle/object/WorkTable.h"
#include "battle/work/Works.h"
#include "battle/work/body/WorkAngle.h"
#include "battle/work/body/WorkChange.h"
#include "battle/work/body/WorkMovement.h"
#include "battle/work/body/WorkSprite.h"
#include "battle/work/body/WorkVal.h"

namespace
{

// MakeWork is given only a class, which would leave CWorkAngle in its default mode, kSprite.
// VectorAngle needs the other mode, hence a maker of its own.
std::unique_ptr<CWorkObject> MakeVectorAngle()
{
    return std::make_unique<CWorkAngle>(CWorkAngle::kVector);
}

// An event type that is to be played by a body work needs a row here.
constexpr WorkRow kRows[] = {
    {EventType::Val, MakeWork<CWorkVal<int>>},
    {EventType::ValDouble, MakeWork<CWorkVal<double>>},
    {EventType::ValRandom, MakeWork<CWorkValRandom<int>>},
    {EventType::ValRandomDouble, MakeWork<CWorkValRandom<double>>},
    {EventType::ValNoSlow, MakeWork<CWorkValRandomNoSlow<int>>},
    {EventType::ValNoSlowDouble, MakeWork<CWorkValRandomNoSlow<double>>},
    {EventType::Pos, MakeWork<CWorkPos>},
    {EventType::PosInvalid, MakeWork<CWorkPosInvalid>},
    {EventType::PosSpecial, MakeWork<CWorkPosSpecial>},
    {EventType::Move, MakeWork<CWorkMove>},
    {EventType::Height, MakeWork<CWorkHeight>},
    {EventType::Angle, MakeWork<CWorkAngle>},
    {EventType::VectorAngle, MakeVectorAngle},
    {EventType::AngleEx, MakeWork<CWorkAngleEx>},
    {EventType::Param, MakeWork<CWorkParam>},
    {EventType::SlipHosei, MakeWork<CWorkSlipHosei>},
    {EventType::Sprite, MakeWork<CWorkSprite>},
    {EventType::Motion, MakeWork<CWorkMotion>},
    {EventType::SpriteYure, MakeWork<CWorkSpriteYure>},
    {EventType::SpriteAttr, MakeWork<CWorkSpriteAttr>},
    {EventType::Face, MakeWork<CWorkFace>},
    {EventType::Change, MakeWork<CWorkChange>},
};

} // namespace

void SignUpBodyWorks()
{
    SignUpWorkRows(kRows);
}
