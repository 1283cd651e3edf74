/*
 * Draws one sound from a weighted list, and handles the fields, registration and summary of the
 * sound effect and voice events. Both keep their candidates as SoundChoice entries and describe
 * themselves by the first one, looked up in a manager that may be absent.
 */
#include "waza/event/show/EventSound.h"

#include "base/Format.h"
#include "waza/asset/Anvelt.h"
#include "waza/asset/BattleVoiceGroupManager.h"
#include "waza/asset/SeGroupManager.h"
#include "waza/file/ToolFields.h"

namespace
{

// By the first choice, which is `sound`.
std::string DescribeChoices(const std::vector<SoundChoice>& choices, const TableSound* sound)
{
    if (!sound)
        return "ERROR";
    // Reads choices[0], so the callers return early on an empty list.
    return Format("%s[%3d%%] %s", choices.size() > 1 ? "複：" : "", choices[0].chance, sound->name.c_str());
}

} // namespace

const SoundChoice* ChooseSound(const std::vector<SoundChoice>& choices, int draw)
{
    for (const SoundChoice& choice : choices)
    {
        // Each miss takes its chance off the draw. With chances 30 and 50, a draw of 45 becomes 15
        // and falls on the second; 85 ends at 5 and gives null. The result points into the vector
        // and lasts only while that is unchanged.
        if (draw < choice.chance)
            return &choice;
        draw -= choice.chance;
    }
    return nullptr;
}

void CEventSe::Fields(ToolFields& f)
{
    // Four ints for each choice, matching the four fields in the lambda; change both together.
    f.Items(choices, f.LenientCount("SE数", choices.size(), 4 * sizeof(int)), [&](SoundChoice& choice) {
        f("SEグループ名", choice.group);
        f("SE名", choice.number);
        f("確率", choice.chance);
        f("エフェクトフラグ", choice.followsSpeed);
    });
}

void CEventSe::RegisterAnvelt(CAnvelt& set) const
{
    for (const SoundChoice& choice : choices)
        set.AddSe(choice.group, choice.number);
}

std::string CEventSe::GetDescription() const
{
    if (choices.empty())
        return "指定なし";
    const auto& table = m_lpSeGroupManager;
    // A missing manager is passed on as a null sound, which reads "ERROR".
    return DescribeChoices(choices, table ? table->GetSe(choices[0].group, choices[0].number) : nullptr);
}

void CEventVoice::Fields(ToolFields& f)
{
    f.Lenient("設定タイプ", source);
    f("番号", category);
    f("優先度", priority);
    f.Items(choices, f.LenientCount("データ数", choices.size(), 3 * sizeof(int)), [&](SoundChoice& choice) {
        f("キャラ名", choice.group);
        f("ボイス名", choice.number);
        f("確率", choice.chance);
    });
}

void CEventVoice::RegisterAnvelt(CAnvelt& set) const
{
    if (source == Source::OwnTable)
        set.AddVoiceCategory(category);
    // OwnTable leaves here too, so choices it may still hold are not registered.
    if (source != Source::Choices)
        return;
    for (const SoundChoice& choice : choices)
        set.AddVoice(choice.group, choice.number);
}

std::string CEventVoice::GetDescription() const
{
    if (choices.empty())
        return {};
    const auto& table = m_lpVoiceGroupManager;
    return DescribeChoices(choices, table ? table->GetVoice(choices[0].group, choices[0].number) : nullptr);
}
