#pragma once

#include <array>
#include <cstdint>
#include <string>

class ToolFields;

// What all units of a unit group have in common: the group's Status part.
struct MekaStatusData
{
    static constexpr int kParameters = 18;
    static constexpr int kLeaderHeroines = 7;

    void Fields(ToolFields& f);

    std::string name = "未定";
    std::string comment;
    int wazaGroup = -1;  // meant by a negative move group in the unit's records
    int spriteGroup = 0; // meant by a negative sprite group in its moves
    std::uint32_t flags = 0;
    std::uint32_t groupFlags = 0; // the kinds of enemy that it belongs to, a bit each
    int strengthLevel = 0;
    int experience = 0; // hundredths at level 1, like `ore`
    int reputation = 0;
    int ore = 1;
    int baseHp = 10; // the most hit points are level * hpPerLevel + baseHp
    int hpPerLevel = 0;
    int forceLevel = -1; // from which it has a stock of force; negative: never
    int armour = 0;      // permanent, in hundreds
    int guardPoints = 0;
    std::array<int, kParameters> parameters = {-1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1};
    int defence = 0;
    int comboGradeBase = 150; // in no file
    int weight = 0;

    // Pixels a frame.
    int walkSpeed = 2;
    int dashSpeed = 5;
    int searchDashSpeed = 10;
    int boostDashSpeed = 8;
    int frontRollingSpeed = 8;
    int backRollingSpeed = 8;
    int backStepSpeed = 8;
    int evasionSpeed = 8;

    int jumpPower = 22;
    int jumpMinGravity = 30;
    int jumpWeight = 400;
    int jumpSpeedX = 10;
    int floatHeight = 0; // above 0 a new unit starts so high

    // 256 = as drawn; negative leaves the model's own.
    int headScale = -999;
    int bodyScale = -999;
    int bodyScaleNoEffect = -999;

    // The algorithm that it fights with as a partner, by the leading heroine; -1 none.
    std::array<int, kLeaderHeroines> partnerCpu = {-1, -1, -1, -1, -1, -1, -1};
};
