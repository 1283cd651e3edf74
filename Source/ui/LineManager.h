#pragma once

#include "ui/Counter.h"
#include "ui/Object.h"

#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

// One streak of light across the screen, added to the picture below it.
class CScreenLine : public CObject
{
public:
    explicit CScreenLine(std::shared_ptr<CAnime> sprite);

    void Draw(CSurface& target, int x, int y) override;

    int m_nAngle = 0; // 65536 a turn
    int m_nLength = 0;
    int m_nThickness = 0;
    int m_nBrightness = 0; // 0 to 256
    int m_nColor = 0;      // 0xRRGGBB
};

// What the managers of radial and speed lines have in common: eased values, and lines that come at a rate.
class CLineManager : public CObject
{
public:
    // The lines grow dark over so many frames; 0 at once.
    void FadeOut(int frames);
    // No lines and no rate from now on.
    void Clear();

protected:
    enum Parameter
    {
        Rate,
        Length,
        Thickness,
        Brightness,
        Red,
        Green,
        Blue,
        FirstOwn, // of the derived class
    };

    // With `isAutoRelease` it goes by itself when nothing more can come of it.
    CLineManager(const std::string& sprite, int parameterCount, bool isAutoRelease);

    // Runs every parameter, in the order of their numbers, from its present value to the new one. Nothing
    // happens while the manager is disabled.
    void StartAll(int frames, int mode, std::initializer_list<int> values);
    void StepAll();
    int Get(int parameter) const { return m_parameters[parameter].GetValue(); }
    int GetColor() const;
    // For the end of an update.
    void ReleaseWhenSpent();

    std::vector<CCounter> m_parameters;
    std::vector<TObjectPointer<CScreenLine>> m_lines;
    int m_nAccumulated = 0; // parts of the next line

private:
    // Whether this parameter has come to rest at 0.
    bool IsSpent(int parameter) const;

    const bool m_bAutoRelease;
};
