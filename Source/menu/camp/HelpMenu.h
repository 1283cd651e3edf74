#pragma once

#include "ui/Object.h"

// The list of all pages of help; those that the player has met can be read again beside it.
class CHelpMenu final : public CObject
{
public:
    CHelpMenu();

    void Update() override;
    void Close() override;

private:
    CObjectPointer m_list;
};
