/*
 * Answers a plain CMotion for the unit, whatever number is asked.
 */
#include "battle/motion/Motion.h"

std::unique_ptr<CMotion> CreateEvasionMotion(int, CMeka& unit)
{
    return std::make_unique<CMotion>(unit);
}
