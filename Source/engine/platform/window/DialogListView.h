/*
 * Reaches the rows and columns of a list control through small handles, which the list gives out
 * by value and which pass each call on together with their number. The number is not adjusted
 * later: a handle for row 2 still means row 2 after another row went in at 0, so ask for a new one
 * when the order changes.
 */
#pragma once

#include "engine/platform/window/DialogObject.h"

// A row of a list.
class CListViewItem
{
public:
    CListViewItem(host::Control list, int row) : m_list(list), m_row(row) {}

    int GetRow() const { return m_row; }
    std::string GetText(int column = 0) const { return m_list.GetCellText(m_row, column); }
    void SetText(int column, const std::string& text) { m_list.SetCellText(m_row, column, text); }
    void SetFont(int column, const host::DialogFont& font) { m_list.SetCellFont(m_row, column, font); }
    void Select() { m_list.SelectItem(m_row); }
    bool IsSelected() const { return m_list.GetSelectedItem() == m_row; }

private:
    host::Control m_list;
    int m_row;
};

class CListViewColumn
{
public:
    CListViewColumn(host::Control list, int column) : m_list(list), m_column(column) {}

    void SetText(const std::string& title) { m_list.SetColumnTitle(m_column, title); }
    void SetWidth(int width) { m_list.SetColumnWidth(m_column, width); }

private:
    host::Control m_list;
    int m_column;
};

// A list of rows in one or more columns.
class CDialogListView : public CDialogObject
{
public:
    // In front of this one; at the end with -1.
    CListViewColumn InsertColumn(int index = -1);
    CListViewItem InsertItem(int index = -1);

    // Neither this nor Column() checks the number against the current count.
    CListViewItem Item(int row) const { return {*this, row}; }
    CListViewColumn Column(int column) const { return {*this, column}; }
};
