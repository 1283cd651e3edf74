// The scripted commands of a battle object.
#include "battle/object/AimTarget.h"
#include "battle/object/BattleObject.h"
#include "battle/object/ObjAlgorithm.h"
#include "battle/object/VectorManager.h"
#include "state/BattleScene.h"

#include <utility>

namespace
{

// So many commands start in one frame at most, whatever their loops count.
constexpr int kMaxStartsInFrame = 100'000;

// A negative second argument stands for a loop without end; other counts run out by themselves.
bool IsEndlessLoop(const CObjAlgorithm& algorithm)
{
    return algorithm.m_nCommand == CObjAlgorithm::kLoopCommand && algorithm.GetArgument(1) < 0;
}

} // namespace

bool CBattleObject::IsScriptDriven() const
{
    return g_battleMode == BattleMode::Script || m_nAlgorithm >= 0;
}

CObjAlgorithm& CBattleObject::AddAlgorithm()
{
    return *m_algorithms.emplace_back(std::make_unique<CObjAlgorithm>(*this));
}

// Gives -1 for an index out of range, 1 when the command's Start answers true and 0 when it
// doesn't. StartNextAlgorithms goes on after a 1 and waits after a 0.
int CBattleObject::StartAlgorithm(int index)
{
    if (index < 0 || index >= std::ssize(m_algorithms))
        return -1;
    m_nAlgorithm = index;
    m_isAlgorithmDone = false;
    return m_algorithms[index]->Start() ? 1 : 0;
}

CObjAlgorithm* CBattleObject::GetNextAlgorithm() const
{
    const int next = m_nAlgorithm + 1;
    return next >= 0 && next < std::ssize(m_algorithms) ? m_algorithms[next].get() : nullptr;
}

void CBattleObject::ClearAlgorithms()
{
    m_algorithms.clear();
    m_nAlgorithm = -1;
    m_isAlgorithmDone = false;
}

// The aims are brought up to date before the command runs, so it sees this frame's angles. Without
// a current command (index -1) nothing happens, not even the aiming.
void CBattleObject::StepAlgorithm()
{
    if (m_nAlgorithm < 0)
        return;
    CVectorKey& key = m_vectorManager->m_key;
    key.m_nAngle = GetAim(Aim::General).Update();
    key.Recalc();
    GetAim(Aim::Facing).Update();
    m_facing.sprite.base = GetAim(Aim::Attack).Update();

    if (m_isAlgorithmDone || m_nAlgorithm >= std::ssize(m_algorithms) || m_algorithms[m_nAlgorithm]->Update())
        StartNextAlgorithms();
}

void CBattleObject::StartNextAlgorithms()
{
    bool hasLooped = false;
    for (int starts = 0; const CObjAlgorithm* next = GetNextAlgorithm(); ++starts)
    {
        // A loop in which nothing waits takes one round in each frame.
        if (starts == kMaxStartsInFrame || (IsEndlessLoop(*next) && std::exchange(hasLooped, true)))
        {
            // Leaves m_nAlgorithm where it is, so the next StepAlgorithm skips Update and tries
            // the same following command again.
            m_isAlgorithmDone = true;
            return;
        }
        if (StartAlgorithm(m_nAlgorithm + 1) == 0)
            return;
    }
    // Reached when no command follows: the list is emptied and the index goes back to -1, which
    // ends the script.
    ClearAlgorithms();
}
