/*
 * Draws coloured and textured quads into textures with OpenGL 3.3 and shows a texture in an SDL
 * window. OpenGpu() makes the object, and Open() sets up the context with one program, one vertex
 * buffer and two samplers, which stay in use until the end. The calls on textures begin with
 * Take(), which makes the context current on the calling thread; LetGo() gives it up. Draw() turns
 * a pass into GL state, then DrawQuads() streams the corners into the buffer, piece by piece.
 * m_pictures keeps the size and the framebuffer of each texture for BindFrame().
 */
#include "host/gpu/Gpu.h"
#include "host/window/WindowParts.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <unordered_map>
#include <vector>

namespace host
{
namespace
{

// One corner of a quad as it lies in the vertex buffer. CreateBuffers() describes these fields to
// GL by their offsets, so a change here needs one there and in the vertex program.
struct Vertex
{
    // The vertex program multiplies the place by depth and also passes depth as w, so the corner
    // stays where it is but the texture is spread in perspective. Four equal depths give a flat
    // picture.
    float x, y, depth;
    float column, row; // in the texture, 0 to 1
    RectF limits;      // of both, so that no pixel beside the source shines in
    std::uint32_t color;
    std::uint32_t added;
};

// Four corners for each quad make 65536 vertices, numbered 0 to 65535, which is just what 16 bits
// hold.
constexpr int kRoom = 16384; // quads in the vertex buffer; the numbers of their vertices have 16 bits

// Pixels become GL's range of -1 to 1: with a target 640 wide, x = 320 gives 0. Row 0 lands at
// GL's bottom, which is the first row of a texture in memory, so nothing is upside down until
// Present().
constexpr char kVertexProgram[] = R"(#version 330 core
layout(location = 0) in vec3 place;
layout(location = 1) in vec2 texel;
layout(location = 2) in vec4 limits;
layout(location = 3) in vec4 color;
layout(location = 4) in vec4 added;
uniform vec2 targetSize;
out vec2 shown;
out vec4 tint;
flat out vec4 inside;
flat out vec3 light;

void main()
{
    gl_Position = vec4((place.xy * 2 / targetSize - 1) * place.z, 0, place.z);
    shown = texel;
    tint = color;
    inside = limits;
    light = added.rgb;
}
)";

// The numbers are those of GpuPaint.
constexpr char kPixelProgram[] = R"(#version 330 core
uniform sampler2D picture;
uniform int paint;
uniform bool isSmooth;
in vec2 shown;
in vec4 tint;
flat in vec4 inside;
flat in vec3 light;
out vec4 result;

void main()
{
    vec4 color = tint;
    if (paint != 0)
    {
        vec2 place = shown;
        if (!isSmooth) // a little inside the corner, where no rounding reaches the pixel before
        {
            vec2 way = dFdx(shown) + dFdy(shown);
            place += sign(way) * 0.004 / vec2(textureSize(picture, 0)) - way / 2;
        }
        vec4 pixel = texture(picture, clamp(place, inside.xy, inside.zw));
        float gray = dot(pixel.rgb, vec3(0.299, 0.587, 0.114));
        float alphas[8] = float[](0, pixel.a, tint.a, pixel.a * tint.a, pixel.a + tint.a, pixel.a, pixel.a, pixel.a);
        color.a = alphas[paint];
        if (paint < 5)
            color.rgb = pixel.rgb * tint.rgb;
        else if (paint == 5)
            color.rgb = vec3(gray);
        else if (paint == 6)
            color.rgb = gray * tint.rgb;
        else
            color.rgb = pixel.rgb + tint.rgb * (1 - pixel.rgb);
    }
    result = clamp(color + vec4(light, 0), 0, 1);
}
)";

struct BlendFactors
{
    GpuBlend blend;
    GLenum source;
    GLenum target;
};

// Factors for the colours alone; SetBlend() treats alpha in its own way. With Over, white of alpha
// 0.5 on black gives 1 * 0.5 + 0 * 0.5 = 0.5.
constexpr BlendFactors kBlends[] = {
    {GpuBlend::Over, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA},
    {GpuBlend::Under, GL_ONE_MINUS_SRC_ALPHA, GL_SRC_ALPHA},
    {GpuBlend::Add, GL_SRC_ALPHA, GL_ONE},
    {GpuBlend::AddAll, GL_ONE, GL_ONE},
    {GpuBlend::Multiply, GL_ZERO, GL_SRC_COLOR},
    {GpuBlend::Invert, GL_ONE_MINUS_DST_COLOR, GL_ZERO},
};

void SetBlend(GpuBlend blend)
{
    const auto* const row = std::ranges::find(kBlends, blend, &BlendFactors::blend);
    // A mode without a row replaces what is in the target, alpha included.
    if (row == std::end(kBlends))
        return glDisable(GL_BLEND);
    glEnable(GL_BLEND);
    // Alpha adds up in the same way for each row of the table: 0.5 drawn on 0.5 gives 0.5 * (1 -
    // 0.5) + 0.5 = 0.75.
    glBlendFuncSeparate(row->source, row->target, GL_ONE_MINUS_DST_ALPHA, GL_ONE);
}

// 0 when the GPU does not take it.
GLuint BuildProgram(std::string& error)
{
    const GLuint program = glCreateProgram();
    for (const auto& [kind, text] : {std::pair<GLenum, const char*>{GL_VERTEX_SHADER, kVertexProgram},
                                     std::pair<GLenum, const char*>{GL_FRAGMENT_SHADER, kPixelProgram}})
    {
        const GLuint shader = glCreateShader(kind);
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        glAttachShader(program, shader);
        glDeleteShader(shader); // with the program
    }
    // A shader that did not compile makes the link fail, so the one status below covers both
    // steps.
    glLinkProgram(program);
    GLint isLinked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (isLinked)
        return program;
    char text[512] = "";
    glGetProgramInfoLog(program, sizeof text, nullptr, text);
    error = text;
    glDeleteProgram(program);
    return 0;
}

class OpenGl final : public Gpu
{
public:
    OpenGl(SDL_Window* window, bool isOwn) : m_window(window), m_isOwnWindow(isOwn) {}
    ~OpenGl() override;

    bool Open(std::string& error);

    GpuTexture CreateTexture(int width, int height) override;
    void DeleteTexture(GpuTexture texture) override;
    void Write(GpuTexture texture, const PictureView& picture) override;
    void Read(GpuTexture texture, std::span<std::uint32_t> pixels) override;
    void Draw(const GpuPass& pass, std::span<const GpuQuad> quads) override;
    void Present(GpuTexture texture, const Rect& source, const Rect& target) override;

private:
    struct Picture
    {
        Point size;
        GLuint frame = 0; // what draws into it; made when the first one does
    };

    void LetGo() override;
    void Take();
    Picture& BindFrame(GpuTexture texture);
    void CreateBuffers();
    void CreateSamplers();
    void DrawQuads(std::span<const GpuQuad> quads, Point textureSize);

    SDL_Window* const m_window;
    const bool m_isOwnWindow;
    SDL_GLContext m_context = nullptr;
    // Whether the context is current, which spares a switch on each call.
    bool m_isTaken = false;
    // By the GL name of the texture.
    std::unordered_map<GpuTexture, Picture> m_pictures;
    GLuint m_program = 0;
    GLint m_targetSize = 0;
    GLint m_paint = 0;
    GLint m_isSmooth = 0;
    GLuint m_samplers[2] = {}; // in squares, smooth
    // Stays between 0 and kRoom; the next quads are written behind these.
    int m_used = 0;            // quads of the buffer that the GPU may still be reading
};

OpenGl::~OpenGl()
{
    // Null when Open() could not make a context. The context goes before the window that it was
    // made for.
    if (m_context)
        SDL_GL_DeleteContext(m_context); // with all that is in it
    if (m_isOwnWindow)
        SDL_DestroyWindow(m_window);
}

bool OpenGl::Open(std::string& error)
{
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    m_context = SDL_GL_CreateContext(m_window);
    // The attributes are global to SDL and would shape the next context that anybody makes.
    SDL_GL_ResetAttributes();
    if (!m_context)
    {
        error = SDL_GetError();
        return false;
    }
    // SDL makes a new context current on the thread that creates it.
    m_isTaken = true;
    // Swapping does not wait for the screen's refresh.
    SDL_GL_SetSwapInterval(0);

    m_program = BuildProgram(error);
    if (!m_program)
        return false;
    // The one program stays bound, so Draw() can set its uniforms directly. "picture" is not set:
    // it keeps its default 0, the texture unit that all the binding here uses.
    glUseProgram(m_program);
    m_targetSize = glGetUniformLocation(m_program, "targetSize");
    m_paint = glGetUniformLocation(m_program, "paint");
    m_isSmooth = glGetUniformLocation(m_program, "isSmooth");
    CreateBuffers();
    CreateSamplers();
    // Stays on, and it limits clearing and blitting as well as drawing. Whoever does one of these
    // must set the scissor first, or the clip of an earlier pass still holds.
    glEnable(GL_SCISSOR_TEST);

    m_info.name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    // These are Mesa's renderers that run on the CPU.
    m_info.isSoftware = m_info.name.starts_with("llvmpipe") || m_info.name.starts_with("softpipe");
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &m_info.maxTextureSize);
    m_info.driver = std::string("OpenGL ") + reinterpret_cast<const char*>(glGetString(GL_VERSION));
    if (epoxy_has_gl_extension("GL_NVX_gpu_memory_info"))
    {
        // The extension counts in kilobytes: 8388608 become 8192 MB.
        glGetIntegerv(GL_GPU_MEMORY_INFO_CURRENT_AVAILABLE_VIDMEM_NVX, &m_info.freeMemoryMb);
        m_info.freeMemoryMb /= 1024;
    }
    return true;
}

// Leaves the vertex array and the vertex buffer bound for good; DrawQuads() relies on both.
void OpenGl::CreateBuffers()
{
    GLuint layout = 0;
    GLuint buffers[2] = {};
    glGenVertexArrays(1, &layout);
    glGenBuffers(2, buffers);
    glBindVertexArray(layout);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, kRoom * 4 * sizeof(Vertex), nullptr, GL_STREAM_DRAW);

    std::vector<std::uint16_t> corners;
    // Two triangles that share the diagonal from corner 1 to corner 3. Quad 2 gets the numbers 8,
    // 9, 11 and 9, 11, 10.
    for (int i = 0; i < kRoom; ++i)
        for (const int corner : {0, 1, 3, 1, 3, 2})
            corners.push_back(static_cast<std::uint16_t>(i * 4 + corner));
    // The vertex array remembers this binding, so it has to be bound before.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, corners.size() * sizeof(std::uint16_t), corners.data(), GL_STATIC_DRAW);

    struct Field
    {
        GLint size;
        GLenum type;
        std::size_t offset;
    };
    // The order gives the locations 0 to 4 of the vertex program.
    static constexpr Field fields[] = {{3, GL_FLOAT, offsetof(Vertex, x)},
                                       {2, GL_FLOAT, offsetof(Vertex, column)},
                                       {4, GL_FLOAT, offsetof(Vertex, limits)},
                                       {GL_BGRA, GL_UNSIGNED_BYTE, offsetof(Vertex, color)},
                                       {GL_BGRA, GL_UNSIGNED_BYTE, offsetof(Vertex, added)}};
    for (GLuint i = 0; const auto& [size, type, offset] : fields)
    {
        glEnableVertexAttribArray(i);
        // GL_TRUE turns bytes of 0 to 255 into 0 to 1, and GL_BGRA is not allowed without it;
        // floats pass unchanged. The offset counts from the start of the bound vertex buffer.
        glVertexAttribPointer(i++, size, type, GL_TRUE, sizeof(Vertex), reinterpret_cast<const void*>(offset));
    }
}

// A bound sampler overrules the settings of the texture itself. Those ask for smaller copies of
// the picture by default, and without such copies the texture would read as black.
void OpenGl::CreateSamplers()
{
    glGenSamplers(2, m_samplers);
    for (const bool isSmooth : {false, true})
    {
        for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glSamplerParameteri(m_samplers[isSmooth], filter, isSmooth ? GL_LINEAR : GL_NEAREST);
        for (const GLenum edge : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glSamplerParameteri(m_samplers[isSmooth], edge, GL_CLAMP_TO_EDGE);
    }
}

void OpenGl::Take()
{
    FreeThreadRecordAtEnd();
    if (!m_isTaken)
        SDL_GL_MakeCurrent(m_window, m_context);
    m_isTaken = true;
}

// A context can be current on one thread at a time, so it must be given up here before another
// thread can take it.
void OpenGl::LetGo()
{
    if (m_isTaken)
        SDL_GL_MakeCurrent(m_window, nullptr);
    m_isTaken = false;
}

GpuTexture OpenGl::CreateTexture(int width, int height)
{
    Take();
    // Errors pile up until they are fetched. Old ones go first, so that the check below speaks of
    // this texture alone.
    while (glGetError() != GL_NO_ERROR)
        ;
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    // Each pixel is one 32-bit number, 0xAARRGGBB, whatever the byte order of the machine.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, nullptr);
    if (glGetError() != GL_NO_ERROR)
    {
        glDeleteTextures(1, &texture);
        return 0;
    }
    m_pictures[texture] = {{width, height}};
    BindFrame(texture);
    // The memory of a new texture holds anything at all, so it is cleared to transparent black,
    // with the scissor opened to its full size.
    glScissor(0, 0, width, height);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    return texture;
}

void OpenGl::DeleteTexture(GpuTexture texture)
{
    Take();
    glDeleteFramebuffers(1, &m_pictures[texture].frame);
    glDeleteTextures(1, &texture);
    m_pictures.erase(texture);
}

// Binds the texture's framebuffer for reading and drawing alike. The texture must come from
// CreateTexture(), which notes its size.
OpenGl::Picture& OpenGl::BindFrame(GpuTexture texture)
{
    Picture& picture = m_pictures[texture];
    const bool isNew = picture.frame == 0;
    if (isNew)
        glGenFramebuffers(1, &picture.frame);
    glBindFramebuffer(GL_FRAMEBUFFER, picture.frame);
    // The framebuffer keeps its attachment, so this is done once, and it must be bound by then.
    if (isNew)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    return picture;
}

void OpenGl::Write(GpuTexture texture, const PictureView& picture)
{
    Take();
    glBindTexture(GL_TEXTURE_2D, texture);
    // The pitch counts pixels, not bytes: with 640 for a picture 600 wide, GL skips 40 after each
    // row.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, picture.pitch);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, picture.width, picture.height, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV,
                    picture.pixels);
}

void OpenGl::Read(GpuTexture texture, std::span<std::uint32_t> pixels)
{
    Take();
    const Point size = BindFrame(texture).size;
    // A span that is too small is left as it was. The cast keeps the product from overflowing an
    // int.
    if (pixels.size() >= std::size_t(size.x) * size.y)
        glReadPixels(0, 0, size.x, size.y, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, pixels.data());
}

void OpenGl::Draw(const GpuPass& pass, std::span<const GpuQuad> quads)
{
    Take();
    const Point size = BindFrame(pass.target).size;
    glViewport(0, 0, size.x, size.y);
    glScissor(pass.clip.left, pass.clip.top, pass.clip.Width(), pass.clip.Height());
    glUniform2f(m_targetSize, float(size.x), float(size.y));
    // The number must be 0 to 7, as the pixel program uses it as an index into its alphas. 0 takes
    // the tint alone and reads no texture.
    glUniform1i(m_paint, static_cast<int>(pass.paint));
    // Without smoothing, the pixel program goes back from the middle of a pixel to just inside its
    // corner. At double size the middles lie at 0.25 and 0.75 of a source pixel; they become 0.004
    // and 0.504, so both show the same one.
    glUniform1i(m_isSmooth, pass.isSmooth);
    glBindTexture(GL_TEXTURE_2D, pass.texture);
    glBindSampler(0, m_samplers[pass.isSmooth]);
    SetBlend(pass.blend);
    // Without a texture, a size of 1 keeps DrawQuads() from dividing by zero.
    const Point textureSize = pass.texture ? m_pictures[pass.texture].size : Point{1, 1};
    // 40000 quads go out as 16384, 16384 and 7232, in their order, so later ones still lie on top.
    for (; !quads.empty(); quads = quads.subspan(std::min<std::size_t>(kRoom, quads.size())))
        DrawQuads(quads.first(std::min<std::size_t>(kRoom, quads.size())), textureSize);
}

// The buffer is filled from its beginning to its end, then a new one takes its place, so nobody waits for the GPU.
void OpenGl::DrawQuads(std::span<const GpuQuad> quads, Point textureSize)
{
    const int count = static_cast<int>(quads.size());
    // With 16000 quads used, 500 more do not fit into 16384, so they start at 0 of new memory. The
    // GPU finishes reading the old.
    if (m_used + count > kRoom)
    {
        glBufferData(GL_ARRAY_BUFFER, kRoom * 4 * sizeof(Vertex), nullptr, GL_STREAM_DRAW);
        m_used = 0;
    }
    // Unsynchronized means that GL does not check whether the GPU still reads this range. It does
    // not, since m_used grows until the memory is replaced.
    auto* vertex = static_cast<Vertex*>(
        glMapBufferRange(GL_ARRAY_BUFFER, m_used * 4 * sizeof(Vertex), count * 4 * sizeof(Vertex),
                         GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_RANGE_BIT | GL_MAP_UNSYNCHRONIZED_BIT));
    if (!vertex)
        return;
    const PointF scale{1.0f / textureSize.x, 1.0f / textureSize.y};
    for (const GpuQuad& quad : quads)
    {
        const auto [left, top, right, bottom] = quad.source;
        // A mirrored quad has its left greater than its right.
        const auto [lowX, highX] = std::minmax(left, right);
        const auto [lowY, highY] = std::minmax(top, bottom);
        // The middles of the first and last source pixels. For columns 10 to 20 of a texture 100
        // wide these are 0.105 and 0.195, so smoothing cannot reach columns 9 or 20.
        const RectF limits{(std::floor(lowX) + 0.5f) * scale.x, (std::floor(lowY) + 0.5f) * scale.y,
                           (std::ceil(highX) - 0.5f) * scale.x, (std::ceil(highY) - 0.5f) * scale.y};
        for (int i = 0; i < 4; ++i)
        {
            // Corners run from top left to top right, bottom right and bottom left. The two colors
            // belong to the left and the right side.
            const bool isRight = i == 1 || i == 2;
            *vertex++ = {quad.corners[i].x,
                         quad.corners[i].y,
                         quad.depth[i],
                         (isRight ? right : left) * scale.x,
                         (i < 2 ? top : bottom) * scale.y,
                         limits,
                         quad.colors[isRight],
                         quad.added};
        }
    }
    // GL may not draw from a buffer that is still mapped.
    glUnmapBuffer(GL_ARRAY_BUFFER);
    // The corner numbers start at 0 for each call; GL adds m_used * 4 to them to find this piece.
    glDrawElementsBaseVertex(GL_TRIANGLES, count * 6, GL_UNSIGNED_SHORT, nullptr, m_used * 4);
    m_used += count;
}

void OpenGl::Present(GpuTexture texture, const Rect& source, const Rect& target)
{
    Take();
    int width = 0;
    int height = 0;
    // In pixels, which can be more than the window's size on a dense screen.
    SDL_GL_GetDrawableSize(m_window, &width, &height);
    BindFrame(texture);
    // BindFrame() bound the texture for both directions; this turns only the drawing to the
    // window. The other way round, the texture would be copied onto itself.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glScissor(0, 0, width, height);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    // Rows of the window count from its bottom.
    glBlitFramebuffer(source.left, source.top, source.right, source.bottom, target.left, height - target.top,
                      target.right, height - target.bottom, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    SDL_GL_SwapWindow(m_window);
}

std::unique_ptr<Gpu> Open(SDL_Window* window, bool isOwn, std::string& error)
{
    auto gpu = std::make_unique<OpenGl>(window, isOwn);
    // Made after gpu, so it unlocks before a gpu that failed to open is destroyed.
    const std::lock_guard guard(*gpu);
    return gpu->Open(error) ? std::move(gpu) : nullptr;
}

} // namespace

// The window stays with the caller.
std::unique_ptr<Gpu> OpenGpu(Window& window, std::string& error)
{
    return Open(window.Parts().window, false, error);
}

std::unique_ptr<Gpu> OpenGpu(std::string& error)
{
    if (!StartVideo(error))
        return nullptr;
    // SDL makes no context without a window, even when all drawing goes into textures.
    SDL_Window* const window = SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    if (!window)
        error = SDL_GetError();
    // From here on the window belongs to the OpenGl object, which destroys it even when Open()
    // fails.
    return window ? Open(window, true, error) : nullptr;
}

} // namespace host
