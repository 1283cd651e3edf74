#pragma once

#include "ui/Object.h"

#include <vector>

class CActionObject;
class CMeka;

// A number of the combo popup with its label. It slides in from the edge of its unit's side.
class CComboValue : public CObject
{
public:
    void Update() override;
    // Folds away and goes.
    void Close() override;
    // Afterimages fall into it.
    void Burst();

    bool IsSlidingIn() const { return !m_slide.IsAtEnd(); }
    int GetValue() const { return m_nValue; }

protected:
    // On the right it comes in by `width`.
    CComboValue(const CMeka& unit, std::shared_ptr<CAnime> sprite, int y, int width);

    // At full strength; null when it cannot be made.
    CActionObject* MakeSprite(int priority, int anime, int frame, Point at);

    TObjectPointer<CActionObject> m_label;
    std::vector<TObjectPointer<CActionObject>> m_digits; // units first
    int m_nValue = 0;
    bool m_bRight;

private:
    CCounter m_slide;
    bool m_bClosing = false;
};

// The hits of a running combo, the partner's included.
class CComboHitValue : public CComboValue
{
public:
    CComboHitValue(CMeka& unit, std::shared_ptr<CAnime> sprite);

    void Update() override;
    // It counts no further.
    void Freeze();

private:
    int GetHitCount() const;
    void RebuildDigits();

    TObjectPointer<CMeka> m_unit; // null once it is frozen
};

// The damage of a combo that has ended, on a banner.
class CComboCommonValue : public CComboValue
{
public:
    CComboCommonValue(const CMeka& unit, std::shared_ptr<CAnime> sprite);

    void Close() override;

private:
    TObjectPointer<CActionObject> m_banner;
};

// The popup of one combo: it counts the hits, shows the damage at the end, lingers, and goes by itself.
class CComboInfo : public CObject
{
public:
    CComboInfo(CMeka& unit, std::shared_ptr<CAnime> sprite);

    void Update() override;
    void Close() override;

    // The combo has ended.
    void Finish();
    bool IsCounting() const { return m_step == Step::Counting; }
    // Null without one.
    const CComboValue* GetHits() const { return m_hits.Get(); }
    const CComboValue* GetDamage() const { return m_damage.Get(); }

private:
    enum class Step
    {
        Counting,
        WaitingForDamage,
        Lingering,
        Closing,
    };

    TObjectPointer<CMeka> m_unit;
    TObjectPointer<CComboHitValue> m_hits;
    TObjectPointer<CComboCommonValue> m_damage;
    Step m_step = Step::Counting;
    int m_nLingered = 0;
};
