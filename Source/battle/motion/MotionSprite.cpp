/*
 * Plays a stretch of the model's own motion for a script, by running a clock that wraps at the end
 * frame. Enter clears the range and leaves the clock stopped, so m_bPlaying, the frames and the
 * repeat limit have to be set after it. UpdateScripted then moves m_nSpriteTime, and
 * GetDisplayClip passes that time on.
 */
#include "battle/motion/MotionSprite.h"

#include "battle/unit/Meka.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/platform/file/File.h"

#include <algorithm>

void CMotionSprite::Enter()
{
    m_nSpriteTime = m_nRepeat = m_nClipLength = m_nStartFrame = m_nEndFrame = 0;
    m_bPlaying = false;
    m_nRepeatLimit = 1;
    m_lpMeka->SetChargeState(ChargeState::Released);
    // Reset does nothing while the unit is in a waza, so the waza is stopped first.
    StopWaza();
    Reset();
    QueueStop();
    m_lpMeka->m_motionNo = kNo;
}

void CMotionSprite::Reset()
{
    if (!m_lpMeka->IsInWaza())
        CMotion::Reset();
}

void CMotionSprite::Update()
{
    if (m_lpMeka->IsScriptDriven())
        UpdateScripted();
}

void CMotionSprite::UpdateScripted()
{
    if (m_lpMeka->IsInWaza())
        m_lpMeka->ChangeMotion(MotionNo::Stand);
    if (!m_bPlaying)
        return;
    m_nSpriteTime = Saturate(std::int64_t{m_nSpriteTime} + kFixedOne / std::max(m_lpMeka->m_move.speedDivisor, 1));

    const std::int64_t end = std::int64_t{m_nEndFrame} * kFixedOne;
    const std::int64_t round = end - std::int64_t{m_nStartFrame} * kFixedOne;
    if (round <= 0 || m_nSpriteTime < end)
        return;
    if (m_lpMeka->m_model.unit)
        m_lpMeka->m_model.unit->ApplyCurrentMotion();

    // A time far past the end counts for several rounds at once. With frames 10 to 20, a time of
    // 20.5 is one round and goes back to 10.5.
    const std::int64_t rounds = (m_nSpriteTime - end) / round + 1;
    m_nRepeat = Saturate(m_nRepeat + rounds);
    m_nSpriteTime = Saturate(m_nSpriteTime - rounds * round);
    if (m_nRepeatLimit >= 0 && m_nRepeat >= m_nRepeatLimit)
    {
        // At the limit the clock stays on the end frame instead of going back to the start.
        m_nRepeat = m_nRepeatLimit;
        m_nSpriteTime = Saturate(end);
    }
}

void CMotionSprite::OnMoveEnd()
{
    if (m_lpMeka->IsInWaza())
    {
        StopWaza();
        Reset();
    }
    QueueStop();
}

void CMotionSprite::GetDisplayClip(DisplayClip& clip)
{
    clip.group = -1;
    clip.time = m_nSpriteTime;
}

void CMotionSprite::SetEndFrame(int frame)
{
    m_nEndFrame = frame;
    if (frame >= 1)
        return;
    const CDressUpUnit* model = m_lpMeka->m_model.unit.get();
    // With neither length at hand the value below 1 stays, and UpdateScripted never wraps a range
    // that is not longer than nothing.
    if (m_nClipLength > 0)
        m_nEndFrame = m_nClipLength;
    else if (model != nullptr && model->GetMotion())
        m_nEndFrame = model->GetMotion()->GetLength();
}

void CMotionSprite::SetSpriteMotion(std::shared_ptr<CDressUpMotion> motion)
{
    if (motion)
    {
        m_nClipLength = motion->GetLength();
        if (m_nEndFrame < 1)
            m_nEndFrame = m_nClipLength;
    }
    m_lpMeka->SetModelMotion(std::move(motion));
}

void CMotionSprite::SaveSprite(CFile& file) const
{
    // LoadSprite reads in this same order; m_nClipLength is not saved.
    file.WriteBool(m_bPlaying);
    for (const int number : {m_nSpriteTime, m_nStartFrame, m_nEndFrame, m_nRepeat, m_nRepeatLimit})
        file.WriteInt(number);
}

void CMotionSprite::LoadSprite(CFile& file)
{
    m_bPlaying = file.ReadBool();
    for (int* number : {&m_nSpriteTime, &m_nStartFrame, &m_nEndFrame, &m_nRepeat, &m_nRepeatLimit})
        *number = file.ReadInt();
}
