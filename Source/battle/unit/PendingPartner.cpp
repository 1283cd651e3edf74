/*
 * Partner, burst and guard methods with empty bodies. The queries and CallPartner answer false, so
 * callers take the path without a partner call, and the rest leave the unit as it is; only the
 * constructor stores something, the owner.
 */
#include "battle/unit/Meka.h"
#include "battle/unit/PartnerCpu.h"

CPartnerCpu::CPartnerCpu(CMeka* owner) : m_opOwner(owner) {}

void CPartnerCpu::Update() {}

void CPartnerCpu::Reset() {}

void CMeka::SetPartner(CMeka*) {}

bool CMeka::CallPartner(int, int)
{
    return false;
}

void CMeka::CallPartnerOnHit(const CEventHit&, CMeka*, int, int) {}

bool CMeka::CanCallPartner() const
{
    return false;
}

void CMeka::StartPartnerCall() {}

void CMeka::EndLibidoRun() {}

void CMeka::EndCpuAction() {}

bool CMeka::CanCallBurstSupport() const
{
    return false;
}

void CMeka::CheckBurstSupport() {}

void CMeka::StartBurst() {}

void CMeka::EndBurst() {}

void CMeka::EndCounter() {}

void CMeka::JustGuard(int) {}

void CMeka::ShowModeVisuals() {}

void CMeka::UpdateSpeedDivisor() {}
