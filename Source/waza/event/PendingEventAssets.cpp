// These wait for the asset set and the tables of sounds, voices and expressions.
#include "waza/event/EventVal.h"
#include "waza/event/body/EventSprite.h"
#include "waza/event/show/EventSound.h"

void CEventSprite::RegisterAnvelt(CAnvelt&) const {}
void CEventMotion::RegisterAnvelt(CAnvelt&) const {}
void CEventSe::RegisterAnvelt(CAnvelt&) const {}
void CEventVoice::RegisterAnvelt(CAnvelt&) const {}
void CEventWazaSelect::RegisterAnvelt(CAnvelt&) const {}
void CTerm::RegisterAnvelt(CAnvelt&) const {}
std::string CEventFace::GetDescription() const
{
    return {};
}
std::string CEventSe::GetDescription() const
{
    return {};
}
std::string CEventVoice::GetDescription() const
{
    return {};
}
