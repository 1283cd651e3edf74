#pragma once

#include "base/Geometry.h"
#include "ui/Object.h"
#include "ui/PicturePool.h"

#include <cstdint>
#include <map>
#include <memory>
#include <utility>
#include <vector>

// Owns every registered object: updates it, draws it, and deletes it after its release.
//
// One frame is Update, FlushNewObjects, FlushDeadObjects, DrawScreen. Objects may register, release and flush
// while they are updated or drawn: a flush asked for during such a pass is carried out right after it, so no
// object disappears under the walk.
//
// The scene is drawn on numbered planes, the lowest at the back; plane 0 always exists. A hidden plane takes
// its objects out of the scene, but not out of the user interface, and they go on being updated.
//
// Main thread only. Created after the caches of surfaces and sprites, deleted before them.
class CObjectManager
{
public:
    CObjectManager();
    ~CObjectManager();
    CObjectManager(const CObjectManager&) = delete;
    CObjectManager& operator=(const CObjectManager&) = delete;

    // Takes a new object over. Null when it has released itself already.
    template <class T>
    T* RegisterObject(std::unique_ptr<T> object)
    {
        return static_cast<T*>(Register(std::move(object)));
    }

    // The same, and it is released together with `parent`; at once when that is gone already.
    template <class T>
    T* AddChildObject(CObject& parent, std::unique_ptr<T> child)
    {
        return static_cast<T*>(RegisterChild(parent, std::move(child)));
    }

    // Joins the end of the lists at once: it is updated in this very frame, behind all that exist.
    template <class T>
    T* AddObjectNow(std::unique_ptr<T> object)
    {
        return static_cast<T*>(AddNow(std::move(object)));
    }

    // New objects join the lists in the order in which they were created.
    void FlushNewObjects();
    // Released objects are deleted; after that, planes that wait for it are shown, hidden and deleted.
    void FlushDeadObjects();
    // Releases and deletes everything.
    void ReleaseAll();

    // Updates every object without a bit of `excludedLayers`.
    void Update(std::uint32_t excludedLayers);

    // The whole frame: the scene or the running transition, and the user interface over it.
    void DrawScreen(CSurface& target);

    // What Draw makes: the scene as the player sees it, or without zoom and effects, for pictures that become
    // part of the scene themselves.
    enum class Picture
    {
        Finished,
        Plain,
    };
    // Draws the scene alone onto a surface as large as the screen. Also while the frame is being drawn.
    void Draw(CSurface& target, Picture picture);

    // Objects are drawn this much further to the right and down. Whoever moves it puts it back.
    Point m_drawOffset;

    // The screen in game pixels.
    Rect GetViewRect() const;
    // At least as large as the screen, free to use within one Draw of an object; null without memory for it.
    CSurface* GetWorkSurface();

    // The scene as last drawn by DrawScreen: what the player sees below the user interface. It stays as it is
    // for as long as somebody holds it.
    const std::shared_ptr<CSurface>& GetLastPicture() const { return m_lastPicture; }

    // Where an object's own coordinates begin on the target: its plane's scroll and place, the shaking of the
    // screen and the draw offset. Hit tests use it too.
    Point GetDrawOrigin(const CObject& object) const;

    // Surfaces for pictures that are made anew in every frame.
    CPicturePool& GetPicturePool() { return m_pool; }

    void CreatePlane(int plane);
    // A number below 1 deletes all planes but 0. Objects of a plane that does not exist count as on plane 0.
    void DeletePlane(int plane);
    // At once, or when the released objects are deleted next.
    void ShowPlane(int plane, bool isAtOnce);
    void HidePlane(int plane, bool isAtOnce);
    bool HasPlane(int plane) const;
    bool IsPlaneShown(int plane) const;

private:
    friend class CObject;

    struct DrawEntry
    {
        int priority;
        CObject* object;
    };

    struct PlaneView
    {
        Point scroll;
        Point position;
        Point shake;
    };

    struct Plane
    {
        enum class Change
        {
            None,
            Show,
            Hide,
            Delete,
        };

        bool isShown = true;
        Change change = Change::None; // made with the next flush of released objects
    };

    // While objects are walked through, flushes wait.
    class Pass
    {
    public:
        explicit Pass(CObjectManager& manager) : m_manager(manager) { ++manager.m_nPasses; }
        ~Pass() { m_manager.EndPass(); }

    private:
        CObjectManager& m_manager;
    };

    CObject* Register(std::unique_ptr<CObject> object);
    CObject* RegisterChild(CObject& parent, std::unique_ptr<CObject> child);
    CObject* AddNow(std::unique_ptr<CObject> object);

    bool CanRunAgain(const CObject& object) const;
    bool IsUpdated(const CObject& object) const { return object.m_keeping.updatePass == m_nUpdatePass; }
    void EndPass();
    void DeleteReleased();
    void SetPlaneShown(int plane, bool isShown, bool isAtOnce);

    void SortDrawOrder();
    int FindPlaneOf(const CObject& object) const;
    PlaneView GetPlaneView(int plane) const;
    Point GetDrawOrigin(const CObject& object, const PlaneView& view) const;
    std::shared_ptr<CSurface> MakePicture(Picture picture, bool isFrame);
    bool DrawScene(CSurface& target);
    void DrawInterface(CSurface& target);
    void DrawObject(CObject& object, CSurface& target, Point origin) const;

    // Entries can be null during an update, after their object has moved to the end.
    std::vector<std::unique_ptr<CObject>> m_objects;
    std::vector<std::unique_ptr<CObject>> m_newObjects;
    std::vector<DrawEntry> m_drawOrder; // as last sorted, with newer objects at the end
    std::map<int, Plane> m_planes;

    std::uint32_t m_nUpdatePass = 0;
    int m_nPasses = 0;      // that run now, one inside another
    bool m_hasGaps = false; // in the list of objects
    bool m_hasReleased = false;
    bool m_flushesNew = false; // after the pass
    bool m_flushesDead = false;

    int m_nDraws = 0; // that run now, one inside another

    CPicturePool m_pool;
    std::shared_ptr<CSurface> m_workSurface;
    std::shared_ptr<CSurface> m_lastPicture;
    std::shared_ptr<CSurface> m_lastUnfiltered; // for the afterimage
};

// There while the game runs. Objects may be released, and registered in vain, without it.
extern std::unique_ptr<CObjectManager> g_objectManager;

// Hands a new object to the object manager. The answer is null when the object has released itself already.
template <class T>
T* RegisterObject(std::unique_ptr<T> object)
{
    return g_objectManager ? g_objectManager->RegisterObject(std::move(object)) : nullptr;
}

// The same, and it is released together with `parent`.
template <class T>
T* RegisterChildObject(CObject& parent, std::unique_ptr<T> child)
{
    return g_objectManager ? g_objectManager->AddChildObject(parent, std::move(child)) : nullptr;
}

// Makes such a child and hands it over: MakeChild<CButton>(*this, id).
template <class T, class... Arguments>
T* MakeChild(CObject& parent, Arguments&&... arguments)
{
    return RegisterChildObject(parent, std::make_unique<T>(std::forward<Arguments>(arguments)...));
}
