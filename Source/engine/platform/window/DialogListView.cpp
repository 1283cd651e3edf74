/*
 * Inserts columns and rows and returns a handle to each; with three rows, InsertItem(-1) inserts
 * at 3 and returns Item(3).
 */
#include "engine/platform/window/DialogListView.h"

CListViewColumn CDialogListView::InsertColumn(int index)
{
    const int column = index == -1 ? GetColumnCount() : index;
    Control::InsertColumn(column);
    return Column(column);
}

CListViewItem CDialogListView::InsertItem(int index)
{
    const int row = index == -1 ? GetItemCount() : index;
    Control::InsertItem(row, {});
    return Item(row);
}
