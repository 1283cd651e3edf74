#pragma once

#include "base/Geometry.h"
#include "host/Picture.h"
#include "host/window/Input.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// The program `scenes` shows one thing at a time: a drawing mode, a pair of shapes, the mixer.
//
// A page is one file in this folder: a class derived from Page and one line that enters it in the list:
//
//     const scenes::PageEntry<BlendPage> entry("blend", "Every draw mode over a busy picture");
namespace scenes
{

// The picture that pages draw into: 32-bit pixels (0xAARRGGBB), rows from top to bottom without gaps.
class Canvas
{
public:
    Canvas(int width, int height);

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    std::uint32_t* Row(int y) { return m_pixels.data() + static_cast<std::size_t>(y) * m_width; }
    host::PictureView View() const { return {m_pixels.data(), m_width, m_height, m_width}; }

    void Clear(std::uint32_t color);
    // Fills a rectangle; the colour's alpha says how much of it covers what lies below.
    void Fill(const Rect& area, std::uint32_t color);
    void Outline(const Rect& area, std::uint32_t color);
    // One line of CP932 text, its cell's left top corner at (x, y), half as wide as high for each byte. Answers
    // where the next character would stand.
    int Text(int x, int y, std::string_view text, std::uint32_t color = 0xFFE8E6E3, int height = 16);
    // Copies a picture with its left top corner to (x, y), as it is.
    void Copy(int x, int y, const host::PictureView& picture);

private:
    int m_width;
    int m_height;
    std::vector<std::uint32_t> m_pixels;
};

// The devices in this frame and in the one before.
struct Input
{
    host::InputState now;
    host::InputState before;

    bool IsDown(std::uint8_t key) const { return now.keys[key]; }
    bool IsPressed(std::uint8_t key) const { return now.keys[key] && !before.keys[key]; }
    bool IsPressed(host::MouseButton button) const;
    Point Mouse() const { return now.mouse.position; } // on the canvas
    int WheelNotches() const { return (now.mouse.wheel - before.mouse.wheel) / 120; }
};

class Page
{
public:
    virtual ~Page() = default;

    // Sixty times a second. The keys Left, Right, Escape and F1 to F12 belong to the program.
    virtual void Update(const Input&) {}
    // The canvas still holds what was drawn last.
    virtual void Draw(Canvas& canvas) = 0;
};

struct PageInfo
{
    std::string_view name;  // for the command line
    std::string_view title; // CP932, for the window
    std::function<std::unique_ptr<Page>()> make;
};

// All pages, by name.
const std::vector<PageInfo>& Pages();
void AddPage(PageInfo page);

template <class T>
struct PageEntry
{
    PageEntry(std::string_view name, std::string_view title)
    {
        AddPage({name, title, [] { return std::make_unique<T>(); }});
    }
};

// A folder for the files that a page makes. Each checkout has its own, since it has its own sources.
std::filesystem::path GetScratchFolder(std::string_view page);

} // namespace scenes
