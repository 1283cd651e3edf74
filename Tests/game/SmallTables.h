#pragma once

#include "state/LoadRows.h"

// Tables of a few rows with round numbers, so that tests do not depend on how the sample game is balanced.
namespace small
{

// Rows, and what stands in them.
enum Weapon
{
    Sword,
    Blade,
    Hammer,
    Heirloom
};
enum Command
{
    Punch,
    AirPunch,
    Slash,
    Smash,
    Finish
};
enum Costume
{
    Shirt,
    Coat,
    Hat,
    LockedHat
};

inline void LoadTables()
{
    // Stamina 900, strength 14, all else 10; 60 points and half a point a level.
    std::string heroines;
    for (int i = 0; i < 7; ++i)
        heroines += "Heroine\t8000\t900\t10\t14\t10\t10\t10\t10\t6000\t50\t50\t0\t0\t0\t0\n";
    LoadRows(g_gameTables.charStatus, heroines);

    // Level n ends at 10 n^2.
    std::string experience;
    for (int level = 1; level < 99; ++level)
        experience += std::to_string(10 * level * level) + "\n";
    LoadRows(g_gameTables.experience, experience);
    LoadRows(g_gameTables.trustExperience, "100\n250\n");

    // Effect 10 adds stamina, 11 healing, 23 stands for any other; 22 cannot grow.
    std::string skills;
    for (int i = 0; i < 24; ++i)
        skills += i == 10 ? "50\t1000\tx\n" : i == 22 ? "5\t5\tx\n" : i == 23 ? "10\t50\tx\n" : "1\t20\tx\n";
    LoadRows(g_gameTables.skills, skills);

    // Name, owner, look, capacity, places on the ground and in the air, effect; then open slots, rarity,
    // value, weight, lowest and highest level.
    LoadRows(g_gameTables.weapons, "Sword\t0\t100\t20\t2\t1\t10\t0\t1\t0\t20\t100\t1\t30\n"
                                   "Blade\t0\t101\t60\t6\t6\t23\t0\t2\t1\t40\t50\t5\t99\n"
                                   "Hammer\t1\t102\t40\t4\t3\t12\t0\t1\t0\t35\t100\t1\t99\n"
                                   "Heirloom\t0\t103\t80\t6\t6\t23\t0\t1\t2\t99\t0\t1\t99\n");
    LoadRows(g_gameTables.diraviWeapons, "Found\t3\t110\t20\t2\t1\t10\t0\t1\t0\t20\t100\t1\t99\n");

    // Name, category, owner, move, cost, attack, effects; then as above.
    LoadRows(g_gameTables.commands, "Punch\t0\t-1\t70\t7\t20\t0\t0\t0\t0\t0\t1\t0\t8\t100\t1\t99\n"
                                    "AirPunch\t8\t-1\t71\t3\t20\t0\t0\t0\t0\t0\t1\t0\t8\t100\t1\t99\n"
                                    "Slash\t6\t28\t72\t6\t60\t23\t0\t0\t0\t0\t3\t0\t8\t100\t1\t99\n"
                                    "Smash\t6\t29\t73\t6\t60\t0\t0\t0\t0\t0\t1\t0\t8\t100\t1\t99\n"
                                    "Finish\t20\t28\t74\t12\t160\t0\t0\t0\t0\t0\t1\t0\t8\t100\t1\t99\n");
    LoadRows(g_gameTables.diraviCommands, "Deep\t0\t28\t75\t2\t20\t0\t0\t0\t0\t0\t1\t0\t8\t100\t1\t99\n");

    // Name, body parts, look, toughness, extremeness, effects; as above; system value, wearers.
    LoadRows(g_gameTables.costumes, "Shirt\t1\t200\t4\t2\t11\t0\t0\t0\t0\t2\t0\t12\t100\t1\t99\t-1\t127\n"
                                    "Coat\t3\t201\t8\t1\t22\t0\t0\t0\t0\t1\t0\t12\t100\t1\t99\t-1\t127\n"
                                    "Hat\t4\t202\t1\t1\t0\t0\t0\t0\t0\t1\t0\t12\t100\t1\t99\t-1\t1\n"
                                    "LockedHat\t4\t203\t1\t1\t0\t0\t0\t0\t0\t1\t0\t12\t100\t1\t99\t5\t127\n");
}

} // namespace small
