#include "fieldmap/FieldFixture.h"

namespace fieldmap
{
namespace
{

using Walk = FieldFixture;

TEST_F(Walk, AHeldKeyWalksAColumnInEightFrames)
{
    Enter("row 0011\n way 0 1");
    Hold(InputBit::Right, 4 * 8);
    Hold(0, 20);
    EXPECT_EQ(Place(), (GridPlace{4, 0}));
}

} // namespace
} // namespace fieldmap
