#include "scenes/Page.h"

namespace
{

// Keys, pads and mouse, as they are held.
class InputPage : public scenes::Page
{
public:
    void Update(const scenes::Input& input) override { m_input = input.now; }

    void Draw(scenes::Canvas& canvas) override
    {
        canvas.Clear(0xFF1C2230);
        for (int code = 0; code < 256; ++code)
        {
            const int x = 40 + code % 16 * 40;
            const int y = 40 + code / 16 * 40;
            const Rect box{x, y, x + 34, y + 34};
            if (!host::KeyName(static_cast<std::uint8_t>(code)).empty())
                canvas.Fill(box, m_input.keys[code] ? 0xFFFFC857 : 0xFF2F3A52);
        }
        const Point mouse = m_input.mouse.position;
        canvas.Fill({mouse.x - 4, mouse.y - 4, mouse.x + 4, mouse.y + 4}, m_input.mouse.down[0] ? 0xFFE4572E : 0xFFFFFFFF);
    }

private:
    host::InputState m_input;
};

const scenes::PageEntry<InputPage> entry("input", "キー・パッド・マウス");

} // namespace
