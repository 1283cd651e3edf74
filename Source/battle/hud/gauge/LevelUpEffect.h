#pragma once

#include "ui/Object.h"

#include <array>
#include <deque>

class CMeka;
class CWave;

// Lets the player hear that a heroine has gained a level; there is nothing to see. A child of the gauge manager, which
// lets it go when its last announcement is over.
class CLevelUpEffect final : public CObject
{
public:
    // `unit` speaks; it may be null.
    explicit CLevelUpEffect(CMeka* unit);

    // One level.
    void AddEntry();
    int GetEntryCount() const { return static_cast<int>(m_framesLeft.size()); }

    void Update() override;
    void Close() override { m_framesLeft.clear(); }

private:
    TObjectPointer<CMeka> m_unit;
    std::array<std::shared_ptr<CWave>, 2> m_sounds;
    std::deque<int> m_framesLeft; // of each announcement, the oldest first
};
