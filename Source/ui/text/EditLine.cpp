/*
 * Edits a line of Shift JIS text held as bytes, with the selection between caret and anchor.
 * Typing and erasing both go through Insert, which replaces the selection; the erasing methods
 * first stretch an empty one over the neighbouring character.
 */
#include "ui/text/EditLine.h"

#include "base/Sjis.h"

#include <algorithm>

EditLine::EditLine(std::string_view text, std::size_t maxBytes)
    : m_text(sjis::Truncate(text, maxBytes)), m_maxBytes(maxBytes)
{
    SelectAll();
}

void EditLine::Insert(std::string_view text)
{
    const std::size_t start = GetSelectionStart();
    m_text.erase(start, GetSelectionEnd() - start);
    // Measured after the erase: with 10 bytes allowed, 8 held and 3 of them selected, 5 are free.
    const std::string_view fitting = sjis::Truncate(text, m_maxBytes - m_text.size());
    m_text.insert(start, fitting);
    MoveTo(start + fitting.size(), false);
}

void EditLine::EraseBefore()
{
    if (m_caret == m_anchor)
        MoveLeft(true);
    Insert({});
}

void EditLine::EraseAfter()
{
    if (m_caret == m_anchor)
        MoveRight(true);
    Insert({});
}

void EditLine::MoveTo(std::size_t position, bool selects)
{
    m_caret = std::min(position, m_text.size());
    if (!selects)
        m_anchor = m_caret;
}

void EditLine::SelectAll()
{
    m_anchor = 0;
    m_caret = m_text.size();
}

std::size_t EditLine::GetSelectionStart() const
{
    return std::min(m_caret, m_anchor);
}

std::size_t EditLine::GetSelectionEnd() const
{
    return std::max(m_caret, m_anchor);
}

std::string EditLine::GetSelectedText() const
{
    return m_text.substr(GetSelectionStart(), GetSelectionEnd() - GetSelectionStart());
}

std::size_t EditLine::GetPrevious() const
{
    std::size_t previous = 0;
    // Walks from the start, because in Shift JIS a byte read backwards may be a lead or a trail
    // byte. At caret 0 the answer is 0.
    for (std::size_t at = 0; at < m_caret; at += sjis::CharLength(m_text, at))
        previous = at;
    return previous;
}

std::size_t EditLine::GetNext() const
{
    return m_caret + sjis::CharLength(m_text, m_caret);
}
