#pragma once

#include <string>
#include <vector>

class CAnvelt;
class ToolFields;

// The groups of the term table that the program knows by number.
enum TermGroupIndex : int
{
    kTermNone = -1,
    kTermRoot = 0,
    kTermObjects = 1, // the menu of TermObject
    kTermPlaces = 2,  // the menu of TermPlace
    kTermPoints = 3,  // the menu of reference points
    kTermMoveChange = 4,
    kTermCompare = 5,
    kTermRandom = 6,
    kTermQuantities = 8,
    kTermUnitState = 9,
    kTermLiveObjects = 10,
    kTermGeometry = 11,
    kTermInput = 12,
    kTermGauges = 13,
    kTermAttackState = 14,
    kTermContact = 15,
    kTermAction = 16,
    kTermDirection = 18,
    kTermPosition = 20,
    kTermAttackPower = 21,
    kTermParameter = 23,
    kTermMultiLock = 29,
    kTermUnitExtras = 31,
    kTermCheckCount = 32,
};

// The first path entry of a position term.
enum PositionMode : int
{
    kPositionKeepFollowing = 0, // the object that is followed already
    kPositionFollowObject = 1,
    kPositionFixed = 2,        // x and z are the values
    kPositionAtObject = 3,     // where an object is now
    kPositionBesideObject = 4, // the same, moved by the values
};

// The first path entry of a direction term.
enum DirectionMode : int
{
    kDirectionKeep = 0,     // the object's last direction term goes on
    kDirectionBetween = 1,  // from one place to another
    kDirectionOfObject = 2, // the second entry is an AngleSource
    kDirectionFixed = 3,    // degrees are the value
};

// The first path entry of an attack power; the value is a percentage of it.
enum PowerMode : int
{
    kPowerByStatus = 0,
    kPowerByOwnHp = 1,
    kPowerByTargetHp = 2,
};

// A condition, an object, a position or an angle, as a path through the menus of the term table (TermManager.h).
// This is the record; battle/term checks and reads it.
struct CTerm
{
    static constexpr const char* kTag = "Source\\CTerm";
    static constexpr int kUnset = -1;

    int m_nStartGroupIndex = kTermNone;
    std::vector<int> path; // the item chosen in each group
    std::vector<int> values;
    std::vector<int> object1Selection; // the kind of object or place, then a reference point
    std::vector<int> object2Selection;
    int invert = 0;
    int angleCorrection = 0; // angles snap to left or right

    explicit CTerm(int startGroup = kTermNone, std::vector<int> items = {}, std::vector<int> numbers = {},
                   std::vector<int> object1 = {}, std::vector<int> object2 = {});

    // What is missing is kUnset in the path, and 0 elsewhere. Selections are 0 and 1.
    int GetPathEntry(int step) const { return GetEntry(path, step, kUnset); }
    int GetValue(int index) const { return GetEntry(values, index, 0); }
    int GetObjectKind(int selection) const { return GetEntry(GetSelection(selection), 0, 0); }
    int GetPoint(int selection) const { return GetEntry(GetSelection(selection), 1, 0); }

    void SetPathEntry(int step, int item); // a negative step appends
    void SetObject1Count(int count) { object1Selection.resize(count); }
    void SetObject2Count(int count) { object2Selection.resize(count); }

    // Both need the term table.
    std::string GetDescription() const;
    void RegisterAnvelt(CAnvelt& set) const;

    // Its owner lists it with f.Term().
    void Fields(ToolFields& f);
    bool operator==(const CTerm&) const = default;

private:
    const std::vector<int>& GetSelection(int selection) const
    {
        return selection == 0 ? object1Selection : object2Selection;
    }

    static int GetEntry(const std::vector<int>& list, int index, int missing)
    {
        return static_cast<std::size_t>(index) < list.size() ? list[index] : missing;
    }
};
