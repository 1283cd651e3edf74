/*
 * Binds itself to the first current voice it meets, and on release writes the final mouth into the
 * stand's override, which stops the stand's own lip movement.
 */
#include "adv/scene/stand/Lipsynch.h"

#include "adv/scene/sound/Voice.h"
#include "adv/scene/stand/Stand.h"

CLipsynch::CLipsynch(CStand& stand, int mouth, int end) : m_stand(&stand), m_nMouth(mouth), m_nEnd(end) {}

void CLipsynch::Update()
{
    if (!m_bFollowing && g_currentVoice)
    {
        m_voice = g_currentVoice;
        m_bFollowing = true;
    }
    // The position counts in recorded time, whatever the tempo.
    if (m_bFollowing && (!m_voice || m_voice.Get() != g_currentVoice.Get() || m_voice->GetPosition() >= m_nEnd))
        Release();
}

void CLipsynch::Release()
{
    if (IsReleased())
        return;
    if (m_stand)
        m_stand->m_nMouthOverride = m_nMouth;
    CObject::Release();
}
