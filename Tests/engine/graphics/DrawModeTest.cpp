/*
 * Draws a picture of one colour onto a target of one colour and compares a covered pixel with what
 * a reference function, put together from the helpers of PixelRules.h, makes of the same two
 * colours. BltCases, DrawCases and FadeCases build one table for each draw family, and the
 * parameterised test runs a whole table against twelve source and twelve target colours. As both
 * surfaces are uniform, it does not matter which source pixel lands on the checked place, so a
 * mismatch is one of mixing and not of geometry. Point, stretched and quad draws have separate
 * references because the expected results differ between them in several modes.
 */
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/PixelRules.h"

#include <gtest/gtest.h>

#include <functional>

using namespace rules;

namespace
{

using Reference = std::function<Pixel(Pixel d, Pixel s)>;

// What each shape of a family makes of a pixel; an empty one leaves the target alone.
struct ModeCase
{
    // Both numbers go to DrawAs unchanged; the three references answer for the point, the
    // stretched and the quad draw made with them.
    std::uint32_t mode;
    int param;
    Reference point;
    Reference stretch;
    Reference quad;
};

// Or-ing it onto a result makes that opaque; and-ing with it keeps nothing but the alpha, as Dark
// with param 0 does below.
constexpr Pixel kFull = 0xFF000000;

Pixel Copy(Pixel, Pixel s)
{
    return s;
}
Pixel HalfCase(Pixel d, Pixel s)
{
    return WithAlpha(HalfMix(d, s), s);
}

// A replacing rule that all three shapes share.
ModeCase Same(std::uint32_t mode, int param, const Reference& rule)
{
    return {mode, param, rule, rule, rule};
}

// The same for a toned source that keeps its alpha, or that is laid over the target through it.
ModeCase Toned(std::uint32_t mode, int param, const std::function<Pixel(Pixel)>& tone)
{
    // The lambda outlives this call inside the table, so it has to hold its own copy of tone.
    return Same(mode, param, [=](Pixel, Pixel s) { return WithAlpha(tone(s), s); });
}
ModeCase TonedOver(std::uint32_t mode, int param, const std::function<Pixel(Pixel)>& tone)
{
    // The weight comes from the untouched source, so a tone that returns an alpha of 0, such as
    // the plain 0 for Dark, still covers the target.
    return Same(mode, param, [=](Pixel d, Pixel s) { return Over(tone(s), d, A(s)); });
}

Reference Flat(Pixel color)
{
    return [=](Pixel, Pixel) { return color; };
}

// An alpha of 0x40 tells a result that takes its alpha from the colour from one that takes the
// source's or is opaque, and three different channels reveal a swap.
const int kBlue = 0x402060E0;

std::vector<ModeCase> BltCases()
{
    const Pixel c = kBlue;
    // Entries that fit no loop: the ends of param ranges and modes whose shapes disagree. With
    // param 0 AddTint leaves the whole target alone, while DecTint still replaces its alpha by the
    // source's. Dither draws nothing at 15 and everything at 240, except as a quad, which it never
    // draws. Alpha at 128 is here because its point and quad draws use the half mix instead of
    // Lerp256.
    std::vector<ModeCase> cases = {
        Same(DrawMode::Normal, 0, Copy),
        Same(DrawMode::Color, kBlue, Flat(c)),
        Toned(DrawMode::Gray, 99, Gray),
        {DrawMode::ColorHalf, kBlue, [=](Pixel d, Pixel) { return WithAlpha(HalfMix(c, d), c); },
         [=](Pixel d, Pixel s) { return WithAlpha(HalfMix(c, d), s); },
         [=](Pixel d, Pixel) { return HalfMix(c, d) | kFull; }},
        {DrawMode::Negative, 0, [](Pixel, Pixel s) { return s ^ 0xFFFFFF; },
         [](Pixel, Pixel s) { return s ^ 0xFFFFFF; }, [](Pixel, Pixel s) { return ~s | kFull; }},
        {DrawMode::Dark, 0, [](Pixel, Pixel s) { return s & kFull; }, Flat(0), Flat(0)},
        Same(DrawMode::Dark, 256, Copy),
        Same(DrawMode::Light, 0, Copy),
        {DrawMode::Light, 256, [](Pixel, Pixel s) { return s | 0xFFFFFF; }, Flat(0xFFFFFF), Flat(0xFFFFFF)},
        Same(DrawMode::Half, 0, HalfCase),
        {DrawMode::Alpha, 128, HalfCase, [](Pixel d, Pixel s) { return WithAlpha(Lerp256(d, s, 128), s); }, HalfCase},
        Same(DrawMode::Alpha, 256, Copy),
        Toned(DrawMode::Tint, kBlue, [=](Pixel s) { return TintMul(s, c); }),
        Toned(DrawMode::AddColor, kBlue, [=](Pixel s) { return Screen(s, c); }),
        Toned(DrawMode::Sepia, kBlue, [=](Pixel s) { return Sepia(s, c); }),
        Same(DrawMode::AddTint, kBlue, [=](Pixel d, Pixel s) { return WithAlpha(SatAdd(d, TintMul(s, c)), s); }),
        Same(DrawMode::AddTint, 0, {}),
        Same(DrawMode::DecTint, kBlue, [=](Pixel d, Pixel s) { return WithAlpha(SatSub(d, TintMul(s, c)), s); }),
        Same(DrawMode::DecTint, 0, [](Pixel d, Pixel s) { return WithAlpha(d, s); }),
        {DrawMode::Dither, 15, {}, {}, {}},
        {DrawMode::Dither, 240, Copy, Copy, {}},
        Same(DrawMode::Shadow, 200, {}),
        Same(DrawMode::Multiply, 200, {}),
        Same(3, 200, {}),
        Same(DrawMode::AlphaAdd, 90,
             [](Pixel d, Pixel s) {
                 // The source counts twice: once in the mix, which also weakens the target, and
                 // once more added on top.
                 const Pixel mixed = Lerp256(d, s, 90);
                 return WithAlpha(SatAdd(mixed, Scale256(s, 90)), s);
             }),
    };
    // 1 and 255 lie next to the ends 0 and 256, which have entries of their own because another
    // rule holds there.
    for (const int k : {1, 127, 200, 255})
    {
        cases.push_back(Toned(DrawMode::Dark, k, [=](Pixel s) { return Scale256(s, k); }));
        cases.push_back(Toned(DrawMode::Light, k, [=](Pixel s) { return Lighten256(s, k); }));
        cases.push_back(Same(DrawMode::Alpha, k, [=](Pixel d, Pixel s) { return WithAlpha(Lerp256(d, s, k), s); }));
    }
    // A param above 256 counts as 256, so 300 expects the same pixels as 256.
    for (const int k : {1, 200, 256, 300})
    {
        const int weight = std::min(k, 256);
        cases.push_back(
            Same(DrawMode::Add, k, [=](Pixel d, Pixel s) { return WithAlpha(SatAdd(d, Scale256(s, weight)), s); }));
        cases.push_back(
            Same(DrawMode::Dec, k, [=](Pixel d, Pixel s) { return WithAlpha(SatSub(d, Scale256(s, weight)), s); }));
    }
    // At 0 even the alpha of the target stays, whereas a param of 1 already replaces it by the
    // source's.
    for (const std::uint32_t mode : {DrawMode::Alpha, DrawMode::Add, DrawMode::Dec, DrawMode::AlphaAdd})
        cases.push_back(Same(mode, 0, {}));
    return cases;
}

std::vector<ModeCase> DrawCases()
{
    const Pixel c = kBlue;
    // For a partial alpha the weight runs from 128 to 254: an alpha of 128 gives (128 + 255) >> 1
    // = 191. An alpha of 0 needs its own branch, since the formula would still give the colour a
    // weight of 127.
    const Reference halfColorThroughAlpha = [=](Pixel d, Pixel s) {
        return A(s) == 255 ? HalfMix(c, d) | kFull : A(s) == 0 ? d : Over(c, d, (A(s) + 255) >> 1);
    };
    // Most rules here blend by the source alpha, but ColorHalf and Half do so only as quads.
    // AddTint and DecTint weigh the source by its alpha before tinting it; the resulting alpha is
    // computed apart and or-ed in, which works only while the colour part has an empty alpha byte.
    std::vector<ModeCase> cases = {
        TonedOver(DrawMode::Normal, 0, [](Pixel s) { return s; }),
        TonedOver(DrawMode::Color, kBlue, [=](Pixel) { return c; }),
        TonedOver(DrawMode::Gray, 99, Gray),
        {DrawMode::ColorHalf, kBlue, [=](Pixel d, Pixel) { return WithAlpha(HalfMix(c, d), c); },
         [=](Pixel d, Pixel s) { return WithAlpha(HalfMix(c, d), s); }, halfColorThroughAlpha},
        TonedOver(DrawMode::Negative, 0, Invert),
        TonedOver(DrawMode::Dark, 0, [](Pixel) { return 0; }),
        TonedOver(DrawMode::Light, 256, [](Pixel) { return 0xFFFFFF; }),
        {DrawMode::Half, 0, HalfCase, HalfCase, [](Pixel d, Pixel s) { return Over(s, d, 128 * A(s) >> 8); }},
        TonedOver(DrawMode::Alpha, 256, [](Pixel s) { return s; }),
        TonedOver(DrawMode::Tint, kBlue, [=](Pixel s) { return TintMul(s, c); }),
        TonedOver(DrawMode::AddColor, kBlue, [=](Pixel s) { return Screen(s, c); }),
        TonedOver(DrawMode::Sepia, kBlue, [=](Pixel s) { return Sepia(s, c); }),
        Same(DrawMode::AddTint, kBlue,
             [=](Pixel d, Pixel s) { return SatAdd(d, TintMul(Weigh(s, A(s)), c)) | OverAlpha(A(s), d); }),
        Same(DrawMode::AddTint, 0, {}),
        Same(DrawMode::DecTint, kBlue,
             [=](Pixel d, Pixel s) { return SatSub(d, TintMul(Weigh(s, A(s)), c)) | OverAlpha(A(s), d); }),
        {DrawMode::Dither, 240, Copy, Copy, {}},
        Same(DrawMode::Blur, 0, {}),
        Same(DrawMode::Multiply, 200, {}),
    };
    // In the Alpha rule param and source alpha multiply: 200 with an alpha of 128 gives 200 * 128
    // >> 8 = 100.
    for (const int k : {1, 127, 200, 255})
    {
        cases.push_back(TonedOver(DrawMode::Dark, k, [=](Pixel s) { return Scale256(s, k); }));
        cases.push_back(TonedOver(DrawMode::Light, k, [=](Pixel s) { return Lighten256(s, k); }));
        cases.push_back(Same(DrawMode::Alpha, k, [=](Pixel d, Pixel s) { return Over(s, d, k * A(s) >> 8); }));
    }
    for (const int k : {1, 200, 256, 300})
    {
        // Cutting off the fraction matters at the low end: a param of 1 with an alpha of 255 gives
        // 255 >> 8 = 0, so even an opaque source adds nothing. At 300 the same source weighs 256 *
        // 255 >> 8 = 255.
        const auto weight = [=](Pixel s) { return std::min(k, 256) * A(s) >> 8; };
        cases.push_back(Same(DrawMode::Add, k, [=](Pixel d, Pixel s) {
            return SatAdd(d, Weigh(s, weight(s))) | OverAlpha(weight(s), d);
        }));
        cases.push_back(Same(DrawMode::Dec, k, [=](Pixel d, Pixel s) {
            return SatSub(d, Weigh(s, weight(s))) | OverAlpha(weight(s), d);
        }));
        // Only the alpha of the source takes part, never its colour. Param 200 and alpha 255 give
        // a weight of 199, which leaves the target a weight of 56.
        cases.push_back(Same(DrawMode::Shadow, k,
                             [=](Pixel d, Pixel s) { return Weigh(d, 255 - weight(s)) | OverAlpha(weight(s), d); }));
    }
    for (const std::uint32_t mode : {DrawMode::Alpha, DrawMode::Add, DrawMode::Dec, DrawMode::Shadow})
        cases.push_back(Same(mode, 0, {}));
    return cases;
}

std::vector<ModeCase> FadeCases()
{
    const auto white = [](Pixel d, Pixel s) { return Over(0xFFFFFF, d, A(s)); };
    const auto black = [](Pixel d, Pixel s) { return Over(0, d, A(s)); };
    const auto over = [](Pixel d, Pixel s) { return Over(s, d, A(s)); };
    // At the ends of the range point and stretched draws replace the target, while quads still
    // blend by the source alpha. Modes other than Dark, Light and Alpha are expected to draw
    // nothing in this family.
    std::vector<ModeCase> cases = {
        {DrawMode::Dark, 0, Flat(0), Flat(0), black},
        {DrawMode::Dark, 256, Copy, Copy, over},
        {DrawMode::Light, 0, Copy, Copy, over},
        {DrawMode::Light, 256, Flat(0xFFFFFF), Flat(0xFFFFFF), white},
        {DrawMode::Alpha, 0, {}, {}, {}},
        {DrawMode::Alpha, 256, Copy, Copy, over},
        Same(DrawMode::Normal, 100, {}),
        Same(DrawMode::Add, 100, {}),
        Same(DrawMode::AlphaAdd, 100, {}),
    };
    for (const int k : {60, 127, 200})
    {
        // The alpha decides how early a pixel takes part as k rises. With k = 60 an alpha of 255
        // gives 255 + 120 - 256 = 119 and one of 128 gives -8, cut to 0; with k = 200 the latter
        // gives 272, cut to 256. Only the point draws use this mask.
        const auto mask = [=](Pixel s) { return std::clamp(A(s) + 2 * k - 256, 0, 256); };
        // A mask of 0 gives a pixel that is zero throughout, not black with the alpha of the
        // source.
        cases.push_back({DrawMode::Dark, k,
                         [=](Pixel, Pixel s) { return mask(s) == 0 ? 0 : WithAlpha(Scale256(s, mask(s)), s); },
                         [=](Pixel, Pixel s) { return WithAlpha(Scale256(s, k), s); },
                         [=](Pixel d, Pixel s) { return Over(Scale256(s, k), d, A(s)); }});
        // Unlike Dark, Light has no branch for a mask of 0, so the source alpha is written there
        // too.
        cases.push_back({DrawMode::Light, k, [=](Pixel, Pixel s) { return WithAlpha(Lighten256(s, mask(s)), s); },
                         [=](Pixel, Pixel s) { return WithAlpha(Lighten256(s, k), s); },
                         [=](Pixel d, Pixel s) { return Over(Lighten256(s, k), d, A(s)); }});
        // Without the branch for a mask of 0 the target would keep its colour but get the alpha of
        // the source.
        cases.push_back({DrawMode::Alpha, k,
                         [=](Pixel d, Pixel s) { return mask(s) == 0 ? d : WithAlpha(Lerp256(d, s, mask(s)), s); },
                         [=](Pixel d, Pixel s) { return WithAlpha(Lerp256(d, s, k), s); },
                         [=](Pixel d, Pixel s) { return Over(s, d, k * A(s) >> 8); }});
    }
    return cases;
}

// One parameter is a family with its whole table, so a failed ASSERT ends the run of that family
// and the others still go ahead.
class DrawModes : public testing::TestWithParam<std::pair<DrawFamily, std::vector<ModeCase>>>
{
};

} // namespace

// A small picture of one colour on a target of another one, in every shape, over colours and alphas that
// meet the ends of their ranges.
TEST_P(DrawModes, MixPixelsAsTheirRuleSays)
{
    static constexpr Pixel pixels[] = {0x00000000, 0x00FFFFFF, 0xFF000000, 0xFFFFFFFF, 0x80FF0000, 0x01010101,
                                       0xFE0180FF, 0x7F123456, 0xFF9080F7, 0x81FEDCBA, 0x3300FF7F, 0xC8050A0F};
    const auto& [family, cases] = GetParam();
    const RectF source{0, 0, 6, 6};
    CMemorySurface picture(6, 6);
    CMemorySurface target(16, 16);
    for (const ModeCase& each : cases)
        for (const Pixel s : pixels)
        {
            picture.Clear(s);
            for (const Pixel d : pixels)
            {
                // std::hex comes after mode and param on purpose: those stay decimal, the colours
                // do not.
                SCOPED_TRACE(testing::Message() << "mode " << each.mode << " param " << each.param << std::hex
                                                << " source " << s << " target " << d);
                // Each shape needs a fresh target, as the draw before it has changed the pixel at
                // (5, 5).
                target.Clear(d);
                picture.DrawAs(family, target, 3, 3, source, each.mode, each.param);
                ASSERT_EQ(target.GetPixel(5, 5), each.point ? each.point(d, s) : d) << "at a point";
                ASSERT_EQ(target.GetPixel(9, 5), d) << "beside it";

                target.Clear(d);
                // Six source pixels spread over 9 columns and 10 rows, so the picture is really
                // scaled.
                picture.DrawAs(family, target, RectF{3, 3, 12, 13}, source, each.mode, each.param);
                ASSERT_EQ(target.GetPixel(5, 5), each.stretch ? each.stretch(d, s) : d) << "stretched";

                target.Clear(d);
                picture.DrawAs(family, target, Quad{PointF{2, 2}, {13, 3}, {14, 14}, {2, 12}}, source, each.mode,
                               each.param);
                ASSERT_EQ(target.GetPixel(5, 5), each.quad ? each.quad(d, s) : d) << "as a quad";
            }
        }
}

INSTANTIATE_TEST_SUITE_P(Families, DrawModes,
                         testing::Values(std::pair(DrawFamily::Blt, BltCases()),
                                         std::pair(DrawFamily::Draw, DrawCases()),
                                         std::pair(DrawFamily::Fade, FadeCases())));
