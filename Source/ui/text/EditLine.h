#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// One line of text under the player's hands: a caret, and what he has selected. Positions are bytes, always between
// two characters. It never grows beyond `maxBytes`.
class EditLine
{
public:
    // All of it is selected, so that the first key replaces it.
    EditLine(std::string_view text, std::size_t maxBytes);

    // In place of what is selected. What has no room is left out.
    void Insert(std::string_view text);
    // What is selected, or the character beside the caret.
    void EraseBefore();
    void EraseAfter();

    // With `selects` the selection grows or shrinks to there.
    void MoveTo(std::size_t position, bool selects);
    void MoveLeft(bool selects) { MoveTo(GetPrevious(), selects); }
    void MoveRight(bool selects) { MoveTo(GetNext(), selects); }
    void SelectAll();

    const std::string& GetText() const { return m_text; }
    std::size_t GetCaret() const { return m_caret; }
    std::size_t GetSelectionStart() const;
    std::size_t GetSelectionEnd() const;
    std::string GetSelectedText() const;

private:
    std::size_t GetPrevious() const;
    std::size_t GetNext() const;

    std::string m_text;
    std::size_t m_maxBytes;
    std::size_t m_caret = 0;
    std::size_t m_anchor = 0; // the selection's other end
};
