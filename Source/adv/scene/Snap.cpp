/*
 * Copies the finished screen into a surface of its own when it is made, and draws that copy from
 * then on. Without a surface it releases itself.
 */
#include "adv/scene/Snap.h"

#include "engine/graphics/SurfaceManager.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"

CSnap::CSnap()
{
    m_nLayer = Layer::Snapshot;
    m_nPriority = DrawPriority::Snapshot;
    m_scrollRate = {};
    m_surface =
        CreateSurfaceShared(g_nBaseScreenWidth, g_nBaseScreenHeight, SurfaceType::Texture | SurfaceType::RenderTarget);
    if (m_surface)
        Capture();
    else
        Release();
}

void CSnap::Capture()
{
    g_objectManager->Draw(*m_surface, CObjectManager::Picture::Finished);
}

void CSnap::Draw(CSurface& target, int x, int y)
{
    if (m_surface->IsContentLost() && g_snap == this)
    {
        // Were g_snap still set, the capture would draw this lost picture instead of the scene.
        g_snap.Set(nullptr); // for a moment the live scene is drawn
        Capture();
        g_snap.Set(this);
    }
    m_surface->BltAll(target, static_cast<float>(x), static_cast<float>(y));
}
