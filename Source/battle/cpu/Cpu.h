#pragma once

#include <memory>

class CCpuEventGroup;
class CFile;
class CMeka;

// Steers a partner or a computer unit, which owns it, by one algorithm of its unit group.
class CCpu
{
public:
    explicit CCpu(CMeka& unit);
    ~CCpu();

    // Negative: none. A number beyond the unit group's algorithms changes nothing.
    void SetAlgorithmNo(int index);
    int GetAlgorithmNo() const { return m_nAlgorithmNo; }
    bool HasAlgorithm() const { return m_algorithm != nullptr; }

    // Once a frame.
    void Update();
    // A hit has taken the unit out of its hands.
    void Reset();

    // What the running move order asks of the motion states. Without one: 100 percent, no steering, stand, false.
    int GetMoveSpeedRate() const;
    int GetSteering() const; // degrees
    // Negative: it stays without a move.
    int GetNextMotion();
    bool HoldsStill() const;
    // The motion that a move order asked for has ended.
    void QueryMoveWork();

    void Save(CFile& file) const;
    void Load(CFile& file);

    // 1 or -1: to which side it dodges when nothing else decides.
    int m_nSideSign;

private:
    CMeka& m_unit;
    int m_nAlgorithmNo = -1;
    std::shared_ptr<const CCpuEventGroup> m_algorithm;
};
