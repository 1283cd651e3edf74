#pragma once

#include "ui/Object.h"
#include "ui/SystemPicture.h"

#include <string>

// What the player can point at on a page of the extra mode. It fades in when it is made and glows while it has the
// focus. Its id is its number on the page; while it is not enabled, keys and pointer pass it over.
class CGalleryItem : public CObject
{
public:
    void Update() override;
    void Close() override;
    void Show() override;
    void Hide() override;
    void SetFocus(bool isFocused) override;
    bool HitTestPixel(int x, int y) const override;

protected:
    // `frame`: the animation of the system's sprite that gives it its size.
    CGalleryItem(int number, Point place, int frame, int fadeFrames);

    bool IsFocused() const { return m_bFocused; }
    bool IsFullyShown() const { return m_bShown && m_counter.IsAtEnd(); }
    // How strongly it glows now, 0 to 255.
    virtual int GetGlow() const;
    // The light to add to it, 0xRRGGBB.
    std::uint32_t GetHighlight() const;
    void DrawFrame(CSurface& target, int x, int y) const;
    void DrawFrameGlow(CSurface& target, int x, int y) const;
    // The first picture of an animation of another sprite, which may lack it or be missing.
    void DrawSprite(CSurface& target, CAnime* sprite, int animation, int x, int y) const;

private:
    SystemPicture m_frame;
    CCounter m_glow;
    CCounter m_pulse;
    bool m_bShown = true;
    bool m_bClosing = false;
    bool m_bFocused = false;
};

// An arrow of the character viewer: even numbers lead back, odd ones forward.
class CCharaModeArrow final : public CGalleryItem
{
public:
    static constexpr int kCount = 14;

    explicit CCharaModeArrow(int number);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void SetFocus(bool isFocused) override;

private:
    int GetGlow() const override { return m_nLight - m_nDimming; }

    int m_nLight = 0;
    int m_nDimming = 0; // swings once the light is full
    int m_nDimStep = 0;
};

// A cell of a grid. It shows whatever entry has scrolled there; Refresh looks which that is.
class CThumbnail : public CGalleryItem
{
public:
    static std::unique_ptr<CThumbnail> Create(int gallery, int cell);

    void Refresh() override;

protected:
    CThumbnail(int gallery, int cell, int frame);

    int m_nEntry = 0;
    bool m_bUnlocked = false;

private:
    int m_nGallery;
};

// Goes through the pictures of its entry, and travels along the edges of each.
class CCGThumbnail : public CThumbnail
{
public:
    explicit CCGThumbnail(int cell);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;

protected:
    CCGThumbnail(int gallery, int cell, int frame, int backdrop);

    virtual std::vector<int> GetVisuals() const;

private:
    Point GetPan(const CSurface& picture) const;

    SystemPicture m_backdrop;
    std::vector<std::shared_ptr<CSurface>> m_pictures; // null where the file is missing
    int m_nFirstTime;                                  // so that the cells of a page change one after another
    int m_nTime = 0;
};

class CReplayThumbnail final : public CCGThumbnail
{
public:
    explicit CReplayThumbnail(int cell);

private:
    std::vector<int> GetVisuals() const override;
};

class CBgmThumbnail final : public CThumbnail
{
public:
    explicit CBgmThumbnail(int cell);

    void Draw(CSurface& target, int x, int y) override;

private:
    std::shared_ptr<CAnime> m_playingSprite;
};

// Tells what its event is about while it has the focus.
class CEventThumbnail final : public CThumbnail
{
public:
    explicit CEventThumbnail(int cell);

    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;
    void SetFocus(bool isFocused) override;

private:
    void ShowInfo() const;

    std::shared_ptr<CAnime> m_pictureSprite;
};

// Null for a name that is empty or missing.
std::shared_ptr<CAnime> LoadGallerySprite(const std::string& name);
