#pragma once

#include <string>

// What the costume manager asks of a character's layered model.
class CostumeModel
{
public:
    virtual ~CostumeModel() = default;

    virtual const std::string& GetFileName() const = 0; // unit file that the model was loaded from
    virtual bool Reload() = 0;                          // as it stands in that file, in its own clothes
    virtual bool AddItem(int item) = 0;                 // dress-up item; takes off what it covers
};
