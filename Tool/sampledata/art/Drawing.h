#pragma once

#include "base/Geometry.h"
#include "sampledata/art/Paint.h"

#include <memory>
#include <mutex>
#include <string>

struct _RsvgHandle;

namespace sampledata
{

// An SVG file, as any drawing program writes it. Any thread.
class Drawing
{
public:
    // `place` names the file in errors, which are a std::runtime_error.
    Drawing(const std::string& svg, std::string place);

    // In its own pixels, like all that follows.
    PointF GetSize() const { return m_size; }
    bool Has(const std::string& id) const;
    // Around what is shown of the element of that id. `style` is CSS that wins over what the file says.
    RectF GetArea(const std::string& id, const std::string& style = {}) const;

    // Lays it over the picture, `scale` times as large, with its left top corner on `corner`.
    void Paint(paint::Picture& picture, PointF corner, float scale, const std::string& style = {}) const;

private:
    void SetStyle(const std::string& style) const;

    std::string m_place;
    PointF m_size;
    std::shared_ptr<_RsvgHandle> m_handle; // for one thread at a time
    mutable std::mutex m_lock;
};

// The pixels of a PNG file of any kind.
paint::Picture ReadPng(const std::string& png, const std::string& place);

} // namespace sampledata
