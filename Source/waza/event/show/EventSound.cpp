#include "waza/event/show/EventSound.h"

#include "waza/file/ToolFields.h"

const SoundChoice* ChooseSound(const std::vector<SoundChoice>& choices, int draw)
{
    for (const SoundChoice& choice : choices)
    {
        if (draw < choice.chance)
            return &choice;
        draw -= choice.chance;
    }
    return nullptr;
}

void CEventSe::Fields(ToolFields& f)
{
    f.Items(choices, f.LenientCount("SE数", choices.size(), 4 * sizeof(int)), [&](SoundChoice& choice) {
        f("SEグループ名", choice.group);
        f("SE名", choice.number);
        f("確率", choice.chance);
        f("エフェクトフラグ", choice.followsSpeed);
    });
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
