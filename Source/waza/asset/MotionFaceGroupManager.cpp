/*
 * Walks a facial expression's two names, then its eye, mouth and eyelash numbers.
 */
#include "waza/asset/MotionFaceGroupManager.h"

#include "state/GlobalState.h"

namespace
{
const GlobalState kState([] { g_motionFaceGroupManager.reset(); });
}

void CMotionFaceGroup::Fields(ToolFields& f)
{
    f("表情名", name);
    f("ヘッダ名", headerName);
    f("目番号", eye);
    f("口番号", mouth);
    f("まつげ番号", eyelash);
}
