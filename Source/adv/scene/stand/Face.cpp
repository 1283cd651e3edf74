/*
 * Fades the speaker's face in and out over the message window. A single counter from 0 to 256
 * serves as opacity, and the state only decides whether it rises, falls or stands still; Show,
 * Hide and Close merely switch the state, and Update does the rest. IsSuppressed is asked when the
 * face is made and again in Show, not in every frame.
 */
#include "adv/scene/stand/Face.h"

#include "adv/scene/message/Message.h"
#include "adv/scene/stand/Expression.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/MapData.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/Units.h"

namespace
{

constexpr int kFadeFrames = 4;

// When the speaker's stand hides the face; with other values the player decides.
enum FaceMode
{
    Always = -1,
    Never = 2,
};

bool AreFacesHidden()
{
    return g_stateMap.GetInt(key::FaceHidden);
}

} // namespace

CFace::CFace(int row, Point window) : m_frame(g_systemData.faceFrame)
{
    m_nId = row;
    m_nLayer = Layer::Message;
    m_nPriority = DrawPriority::Face;
    SetPos(window.x + g_systemData.face.x, window.y + g_systemData.face.y);
    m_counter.Start(CounterMode::Linear, ScaleWindowFrames(kFadeFrames), 0, 256);

    const CharacterRow* const character = g_gameTables.characters.Find(row);
    if (character)
        m_surface = LoadSurfaceByName(g_systemData.faceFolder + character->face, SurfaceType::Texture);
    // The counter is still at 0 here. A suppressed face therefore comes to rest unseen at the next
    // Update, and one made while skipping is at rest from the start; both wait for Show.
    if (!m_surface)
        Release();
    else if (IsSuppressed())
        m_state = State::Disappearing;
    else if (g_nSkipLevel > SkipLevel::None)
        m_state = State::Resting;
}

bool CFace::IsSuppressed() const
{
    const int mode = g_systemData.faceMode;
    // Mode -1 always gives way to the stand and mode 2 never does. With 0, for example, the face
    // gives way unless alwaysShowFace is set.
    const bool yieldsToStand = mode == Always || (mode != Never && !g_settings.alwaysShowFace);
    return IsMessageOnlyHeard() || (yieldsToStand && IsOnStage(m_nId));
}

void CFace::Update()
{
    if (m_state == State::Appearing)
    {
        m_counter.Increment();
        if (m_counter.IsAtEnd())
            m_state = State::Shown;
    }
    else if (m_state == State::Disappearing || m_state == State::Closing)
    {
        m_counter.Decrement();
        // Only a closing face is released at the bottom of the fade. A hidden one rests, so that
        // Show can bring it back.
        if (m_counter.IsAtStart() && m_state == State::Closing)
            Release();
        else if (m_counter.IsAtStart())
            m_state = State::Resting;
    }
}

void CFace::Draw(CSurface& target, int x, int y)
{
    const int alpha = m_counter.GetValue();
    if (alpha == 0 || AreFacesHidden())
        return;
    m_frame.Draw(target, GetX() + x, GetY() + y, alpha);
    m_surface->DrawAll(target, float(GetX() + x), float(GetY() + y), DrawMode::Alpha, alpha);
}

void CFace::Close()
{
    // With nothing to fade, or no time for it, the face goes at once.
    if (m_state == State::Resting || g_nSkipLevel > SkipLevel::None || AreFacesHidden())
        Release();
    else
        m_state = State::Closing;
}

void CFace::Show()
{
    if (!IsSuppressed())
        m_state = State::Appearing;
}

void CFace::Hide()
{
    m_state = State::Disappearing;
}
