#pragma once

#include "adv/scene/action/ActionObject.h"

// A picture of the story that scripts know by a number: each plane has its own.
//
// Its number and its attributes tell what lies in front of it, from the moment it is made. It belongs to the plane
// that was the current one then. As a button it tells the script when the focus comes and goes.
class CScriptObject : public CActionObject
{
public:
    enum class Owner
    {
        Scene,
        Other, // a group, say, releases it
    };

    CScriptObject(int number, const ActionSource& source, int x, int y, int attributes,
                  const PictureFilter& filter = {}, Owner owner = Owner::Scene);
    // A copy of a row of the visual table.
    CScriptObject(int number, int visual, int x, int y, int attributes, const PictureFilter& filter);
    // Shows nothing.
    CScriptObject(int number, int attributes, Owner owner);
    CScriptObject(const CScriptObject&) = delete;
    ~CScriptObject() override;

    void SetFocus(bool isFocused) override;
    void Release() override;

private:
    void Join(int number, Owner owner);
    void Leave();
    void SetPriorityByAttribute();
};

// Releases the scene's script objects of the current plane or of all; also those that scripts have let go already and
// that only finish what they do.
void DeleteScriptObjects(bool all);
