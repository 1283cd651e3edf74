#include "battle/cpu/Cpu.h"

#include "base/Random.h"
#include "battle/unit/Meka.h"
#include "engine/platform/file/File.h"
#include "waza/unit/MekaGroup.h"

CCpu::CCpu(CMeka& unit) : m_nSideSign(Rand() % 2 != 0 ? 1 : -1), m_unit(unit) {}

CCpu::~CCpu() = default;

void CCpu::SetAlgorithmNo(int index)
{
    if (index >= m_unit.m_pMekaGroup->GetCpuEventCount())
        return;
    m_nAlgorithmNo = index;
    m_algorithm = m_unit.m_pMekaGroup->GetCpuEvent(index);
}

void CCpu::Save(CFile& file) const
{
    file.WriteInt(m_nAlgorithmNo);
}

void CCpu::Load(CFile& file)
{
    const int index = file.ReadInt();
    if (index < 0)
        return;
    if (m_unit.m_pMekaGroup->GetCpuEventCount() == 0)
        m_unit.m_pMekaGroup->LoadCpuEvent();
    SetAlgorithmNo(index);
}
