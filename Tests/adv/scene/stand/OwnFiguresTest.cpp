// What the sample tool makes of an author's own pictures, figures and faces.

#include "TempFolder.h"
#include "sampledata/art/Drawing.h"
#include "sampledata/art/Faces.h"
#include "sampledata/art/OwnPictures.h"
#include "sampledata/art/Stands.h"

#include <gtest/gtest.h>

namespace
{

using namespace sampledata;

// Grey, with a red mouth at rest and a green one when she smiles. Her face is the upper half.
constexpr const char* kMyra = R"(<svg xmlns="http://www.w3.org/2000/svg" width="40" height="80">
<rect width="40" height="80" fill="#808080"/>
<rect id="face" width="40" height="40" fill="none"/>
<g id="mouth-closed"><rect x="10" y="20" width="20" height="10" fill="#ff0000"/></g>
<g id="mouth-smile" style="display:none"><rect x="10" y="20" width="20" height="10" fill="#00ff00"/></g>
</svg>)";
// A name, the group that it shows, the two groups for the lids and the two for the jaw. The
// drawing above has no groups for the lids, and Build accepts that; a missing group that an
// expression shows is an error.
constexpr const char* kExpressions = "normal mouth-closed lids eyes-half eyes-closed jaw mouth-smile mouth-smile\n"
                                     "smile mouth-smile lids eyes-half eyes-closed jaw mouth-closed mouth-closed\n";
// It has no face and no groups, so in place of Myra.svg it cannot supply her pictures.
constexpr const char* kDot = R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 3 2">
<rect width="3" height="2" fill="#0000ff"/></svg>)";
// As large as a big face, and in a blue that the drawing of Myra does not contain, so the colour
// tells which source was used.
constexpr const char* kOwnFace = R"(<svg xmlns="http://www.w3.org/2000/svg" width="144" height="144">
<rect width="144" height="144" fill="#0000ff"/></svg>)";
constexpr const char* kColumns = "character\texpression\tface\tstand\tstandAnimation\teyes\tmouth\n";

// Writes an author's files into a temporary folder, runs the tool's writers over them, and keeps
// the archives for the tests to look into.
class OwnFigures : public testing::Test
{
protected:
    OwnFigures() { WriteGoodOnes(); }

    // One character with two expressions from a single drawing. It overwrites files but removes
    // none, so whatever a test has added must be deleted separately.
    void WriteGoodOnes()
    {
        Write("Tables/Character.tsv", kColumns + std::string("40\tnormal\tMyra00.png\tMyra.spm\t0\t0\t0\n"
                                                             "40\tsmile\tMyra01.png\tMyra.spm\t1\t0\t0\n"));
        Write("Pictures/Figures/Expressions.txt", kExpressions);
        Write("Pictures/Figures/Myra.svg", kMyra);
    }

    void Write(const std::string& name, const std::string& text) { m_folder.Write(name, text); }

    // What is complained about.
    std::string Build()
    {
        const Sources sources(m_folder / "");
        Content content;
        try
        {
            WriteOwnPictures(sources, content);
            WriteFaces(sources, content);
            WriteStands(sources, content);
            // The writers leave part of their work for later. It has to be done before the check
            // and before the archives are taken.
            RunAll(content.TakeLater());
            content.CheckRequired();
        }
        catch (const std::exception& error)
        {
            // The first error ends the run, and m_made keeps what it held before.
            return error.what();
        }
        m_made = content.GetArchives();
        return "";
    }

    // Needs a Build that succeeded and an archive that it made.
    paint::Picture Picture(const std::string& name, std::string_view archive = archive::kPicture)
    {
        return ReadPng(m_made.find(archive)->second[name], name);
    }

    TempFolder m_folder;
    Content::Archives m_made;
};

TEST_F(OwnFigures, OneDrawingGivesStandAndFaces)
{
    ASSERT_EQ(Build(), "");
    EXPECT_TRUE(m_made.find(archive::kSprite)->second.contains("Myra.spm"));
    for (const auto& [name, side] : {std::pair("FaceMyra00.png", 144), {"Myra00.png", 72}})
    {
        const paint::Picture face = Picture(name);
        EXPECT_EQ(face.Width(), side);
        EXPECT_EQ(face.Height(), side);
        // The middle of the mouth. At a side of 144 this is (72, 90); the face is 40 wide in the
        // drawing, so a scale of 3.6 leads back to (20, 25), inside the mouth from (10, 20) to
        // (30, 30). At 72 it is the same place.
        EXPECT_GT(face.At(side / 2, side * 5 / 8).r, 0.9f) << name;
    }
    const paint::Color smile = Picture("FaceMyra01.png").At(72, 90);
    EXPECT_GT(smile.g, 0.9f);
    EXPECT_LT(smile.r, 0.1f);
}

TEST_F(OwnFigures, APictureThatLiesThereIsTaken)
{
    // Taken for the big face instead of one cut out of the drawing.
    Write("Pictures/FaceMyra00.svg", kOwnFace);
    ASSERT_EQ(Build(), "");
    EXPECT_GT(Picture("FaceMyra00.png").At(72, 72).b, 0.9f);
    EXPECT_EQ(Picture("Myra00.png").Width(), 72); // still cut out
}

TEST_F(OwnFigures, SaysWhatIsMissing)
{
    static constexpr struct
    {
        const char* file;
        const char* text;
        const char* complaint;
    } kMistakes[] = {
        {"Pictures/Figures/Expressions.txt",
         "normal mouth-sad lids eyes-half eyes-closed jaw mouth-sad mouth-sad\n"
         "smile mouth-smile lids eyes-half eyes-closed jaw mouth-closed mouth-closed\n",
         "Pictures/Figures/Myra.svg has no group mouth-sad, which the expression normal shows"},
        {"Tables/Character.tsv",
         "character\texpression\tface\tstand\tstandAnimation\teyes\tmouth\n41\tnormal\tOdo00.png\tOdo.spm\t0\t0\t0\n",
         "Tables/Character.tsv:2: character 41 needs Pictures/FaceOdo00.png, or a drawing in Pictures/Figures/ for her "
         "stand Odo.spm"},
        {"Pictures/Figures/Myra.svg", kDot, "Tables/Character.tsv:2: there is no Pictures/FaceMyra00.png, and "},
        {"Pictures/Moon.svg", "<svg", "Pictures/Moon.svg: "},
        {"Pictures/Moon.png", "no picture", "Pictures/Moon.png: this is no PNG file"},
    };
    for (const auto& mistake : kMistakes)
    {
        Write(mistake.file, mistake.text);
        EXPECT_EQ(Build().substr(0, std::string_view(mistake.complaint).size()), mistake.complaint);
        // Removed before the good files are written again, because those do not cover the pictures
        // of the moon: a broken Moon.svg left behind would still be there for the next case.
        std::filesystem::remove(m_folder / mistake.file);
        WriteGoodOnes();
    }
}

} // namespace
