#include "battle/object/WorkTable.h"
#include "battle/work/Works.h"
#include "battle/work/show/WorkBlink.h"
#include "battle/work/show/WorkCamera.h"
#include "battle/work/show/WorkEffect.h"
#include "battle/work/show/WorkScreen.h"
#include "battle/work/show/WorkSound.h"

namespace
{

constexpr WorkRow kRows[] = {
    {EventType::WazaSelect, MakeWork<CWorkWazaSelect>},
    {EventType::Effect, MakeWork<CWorkEffect>},
    {EventType::Blink, MakeWork<CWorkBlink>},
    {EventType::SlashEffect, MakeWork<CWorkSlashEffect>},
    {EventType::Se, MakeWork<CWorkSe>},
    {EventType::Voice, MakeWork<CWorkVoice>},
    {EventType::ScreenYure, MakeWork<CWorkScreenYure>},
    {EventType::ScreenAttr, MakeWork<CWorkScreenAttr>},
    {EventType::ScreenEffect, MakeWork<CWorkScreenEffect>},
    {EventType::ScreenLine, MakeWork<CWorkScreenLine>},
    {EventType::RadialLine, MakeWork<CWorkRadialLine>},
    {EventType::Blur, MakeWork<CWorkBlur>},
    {EventType::Camera, MakeWork<CWorkCamera>},
};

} // namespace

void SignUpShowWorks()
{
    SignUpWorkRows(kRows);
}
