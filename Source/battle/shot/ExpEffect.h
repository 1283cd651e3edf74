#pragma once

#include "battle/object/BattleObject.h"

// One coin of the money that a defeated unit drops. Its move lets it fly to the player; whatever ends it, it pays.
class CExpEffect : public CBattleObject
{
public:
    static constexpr int kSizeCount = 4;
    static constexpr int kValues[kSizeCount] = {1000, 200, 20, 1};
    // Of move group 0, by size.
    static constexpr int kFirstMove = 204;

    explicit CExpEffect(const CBattleObjectParam& param);

    void Release() override;
    bool IsPlayerControlled() const override;

    void SetCoin(bool paysOut, int size);

private:
    bool m_paysOut = true;
    int m_nSize = 0;
};
