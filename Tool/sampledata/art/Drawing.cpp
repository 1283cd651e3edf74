/*
 * Draws SVG files through librsvg and PNG files through cairo into a paint::Picture. Both arrive
 * on a cairo ARGB32 surface, which Lay() converts pixel by pixel. A Drawing is parsed and measured
 * once in its constructor; after that its handle is shared, so each use takes the lock, and
 * measuring or painting sets the style first, because the handle keeps it between calls. Errors
 * become a SourceMistake that starts with the file's place.
 */
#include "sampledata/art/Drawing.h"

#include "sampledata/Mistakes.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <librsvg/rsvg.h>
#include <stdexcept>

namespace sampledata
{
namespace
{

using Surface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;
using Context = std::unique_ptr<cairo_t, decltype(&cairo_destroy)>;

Surface MakeSurface(int width, int height)
{
    return {cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height), cairo_surface_destroy};
}

// Takes over `error` and frees it; null gives a general text. Only the first line of a message is
// kept.
[[noreturn]] void Fail(const std::string& place, GError* error)
{
    // Copied, because the message is freed together with the error.
    const std::string text = error ? error->message : "cannot be drawn";
    g_clear_error(&error);
    throw SourceMistake(place + ": " + text.substr(0, text.find('\n')));
}

paint::Color GetPixel(cairo_surface_t& surface, int x, int y)
{
    std::uint32_t pixel;
    // Rows lie a stride apart, which may be more than 4 bytes times the width.
    std::memcpy(&pixel, cairo_image_surface_get_data(&surface) + y * cairo_image_surface_get_stride(&surface) + x * 4,
                4);
    // ARGB32 is one 32-bit number in the machine's byte order with alpha in the top byte, so
    // shifts find the parts on any machine.
    const auto part = [&](int shift) { return static_cast<float>(pixel >> shift & 0xFF); };
    // At least 1, so that an empty pixel doesn't divide by zero. Half covered pure red is stored
    // as alpha 128 and red 128, and comes out as red 1 with alpha 0.5.
    const float alpha = std::max(part(24), 1.0f); // the colours are multiplied by it
    return {part(16) / alpha, part(8) / alpha, part(0) / alpha, part(24) / 255};
}

void Lay(paint::Picture& picture, cairo_surface_t& surface)
{
    // Cairo may hold drawing back; the pixels may be read directly only after a flush.
    cairo_surface_flush(&surface);
    picture.Fill([&](float x, float y) { return GetPixel(surface, static_cast<int>(x), static_cast<int>(y)); });
}

// A picture that only has a link to another file would be left out.
void CheckLinks(std::string_view svg, const std::string& place)
{
    // A plain text search that runs before the file is parsed.
    for (std::size_t start = 0; (start = svg.find("<image", start)) != svg.npos; ++start)
    {
        const std::string_view element = svg.substr(start, svg.find('>', start) - start);
        // Also matches the end of "xlink:href=".
        constexpr std::string_view kLink = "href=";
        const std::size_t link = element.find(kLink);
        if (link == element.npos || link + kLink.size() == element.size())
            continue;
        // The target ends at the same kind of quote that opens it.
        const char quote = element[link + kLink.size()];
        const std::string_view target = element.substr(link + kLink.size() + 1);
        if (!target.starts_with("data:"))
            throw SourceMistake(place + ':' + std::to_string(1 + std::count(svg.begin(), svg.begin() + start, '\n')) +
                                ": the picture " + std::string(target.substr(0, target.find(quote))) +
                                " is only linked; embed it");
    }
}

} // namespace

Drawing::Drawing(const std::string& svg, std::string place) : m_place(std::move(place))
{
    CheckLinks(svg, m_place);
    GError* error = nullptr;
    // The deleter tests for null because a shared_ptr calls its own deleter even for a null
    // pointer, which is what a failed parse leaves here.
    m_handle.reset(rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error),
                   [](RsvgHandle* handle) {
                       if (handle)
                           g_object_unref(handle);
                   });
    if (!m_handle)
        Fail(m_place, error);

    double width = 0;
    double height = 0;
    // Fails when the size isn't given in units that convert to pixels, such as percentages; the
    // view box then serves as the size.
    if (!rsvg_handle_get_intrinsic_size_in_pixels(m_handle.get(), &width, &height))
    {
        gboolean hasBox = FALSE;
        RsvgRectangle box{};
        rsvg_handle_get_intrinsic_dimensions(m_handle.get(), nullptr, nullptr, nullptr, nullptr, &hasBox, &box);
        width = hasBox ? box.width : 0;
        height = hasBox ? box.height : 0;
    }
    constexpr double kLargest = 8192;
    // Phrased as a negation so that NaN is refused too.
    if (!(width >= 1 && height >= 1 && width <= kLargest && height <= kLargest))
        throw SourceMistake(m_place + ": its width and height should be from 1 to 8192 pixels");
    m_size = {static_cast<float>(width), static_cast<float>(height)};
}

// The caller must hold m_lock. An empty style has to be set as well, or the style of the previous
// call would still apply.
void Drawing::SetStyle(const std::string& style) const
{
    GError* error = nullptr;
    if (!rsvg_handle_set_stylesheet(m_handle.get(), reinterpret_cast<const guint8*>(style.data()), style.size(),
                                    &error))
        Fail(m_place, error);
}

bool Drawing::Has(const std::string& id) const
{
    const std::lock_guard guard(m_lock);
    return rsvg_handle_has_sub(m_handle.get(), ("#" + id).c_str());
}

RectF Drawing::GetArea(const std::string& id, const std::string& style) const
{
    const std::lock_guard guard(m_lock);
    SetStyle(style);
    if (!rsvg_handle_has_sub(m_handle.get(), ("#" + id).c_str()))
        throw SourceMistake(m_place + ": nothing in it is called " + id);
    // A viewport of the drawing's own size makes the result come out in its own pixels.
    const RsvgRectangle whole{0, 0, m_size.x, m_size.y};
    RsvgRectangle area{};
    GError* error = nullptr;
    if (!rsvg_handle_get_geometry_for_layer(m_handle.get(), ("#" + id).c_str(), &whole, nullptr, &area, &error))
        Fail(m_place, error);
    return {static_cast<float>(area.x), static_cast<float>(area.y), static_cast<float>(area.x + area.width),
            static_cast<float>(area.y + area.height)};
}

void Drawing::Paint(paint::Picture& picture, PointF corner, float scale, const std::string& style) const
{
    const Surface surface = MakeSurface(picture.Width(), picture.Height());
    {
        const std::lock_guard guard(m_lock);
        const Context context(cairo_create(surface.get()), cairo_destroy);
        const RsvgRectangle area{corner.x, corner.y, m_size.x * scale, m_size.y * scale};
        SetStyle(style);
        GError* error = nullptr;
        if (!rsvg_handle_render_document(m_handle.get(), context.get(), &area, &error))
            Fail(m_place, error);
    }
    Lay(picture, *surface);
}

paint::Picture ReadPng(const std::string& png, const std::string& place)
{
    std::string_view rest = png;
    // Cairo calls this for each piece it wants. `rest` shrinks from the front, and a file that
    // ends too early is an error, not a short read.
    const auto read = [](void* from, unsigned char* to, unsigned length) {
        auto& left = *static_cast<std::string_view*>(from);
        if (length > left.size())
            return CAIRO_STATUS_READ_ERROR;
        left.copy(reinterpret_cast<char*>(to), length);
        left.remove_prefix(length);
        return CAIRO_STATUS_SUCCESS;
    };
    const Surface surface(cairo_image_surface_create_from_png_stream(read, &rest), cairo_surface_destroy);
    if (cairo_surface_status(surface.get()) != CAIRO_STATUS_SUCCESS)
        throw SourceMistake(place + ": this is no PNG file");
    const int width = cairo_image_surface_get_width(surface.get());
    const int height = cairo_image_surface_get_height(surface.get());
    // GetPixel() relies on the four-byte layout, which a PNG without alpha or in grey need not
    // have.
    const Surface copy = MakeSurface(width, height); // whatever form the file has
    const Context context(cairo_create(copy.get()), cairo_destroy);
    cairo_set_source_surface(context.get(), surface.get(), 0, 0);
    cairo_paint(context.get());
    paint::Picture picture(width, height);
    Lay(picture, *copy);
    return picture;
}

} // namespace sampledata
