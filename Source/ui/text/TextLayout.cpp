/*
 * Turns text with `@` codes into a list of characters with places and typing delays. Run goes on
 * from where it last stopped, running a code or laying out a character, until it is stopped again
 * or the text ends; earlier characters stay in the list. The pen, the line and the running delay
 * are shared by all steps: AddChar records line and delay, LayoutChar and LayoutRuby move the pen,
 * and StartLine sets it back. A line has to be centred or justified before the next one begins,
 * since both work on the characters from m_lineStart on.
 */
#include "ui/text/TextLayout.h"

#include "base/Sjis.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/Script.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/text/TextCode.h"

#include <algorithm>
#include <span>
#include <utility>

namespace
{

constexpr int kRubySize = 7; // of the definition's sizes
constexpr int kBacklogBytes = 100;

// Compared as CP932 codes, so these literals must be compiled to that encoding and may hold only
// two-byte characters with the lead byte 0x81.
constexpr std::string_view kNeverFirst = "・：；！？゛゜‐’”）〕］｝〉》」』】、。．";
constexpr std::string_view kNeverLast = "‘“（〔［｛〈《「『【";
constexpr std::string_view kPauses = "。、…";

struct Bracket
{
    std::string_view open;
    std::string_view close;
};

constexpr Bracket kHanging[] = {{"「", "」"}, {"『", "』"}, {"（", "）"}};

// For punctuation only, whose codes all have the same lead byte.
bool Contains(std::string_view characters, unsigned code)
{
    constexpr unsigned lead = 0x81;
    for (std::size_t i = 0; code >> 8 == lead && i < characters.size(); i += 2)
        if (sjis::CharCode(characters, i) == code)
            return true;
    return false;
}

constexpr bool IsFullWidth(unsigned code)
{
    return code > 0xFF;
}

int GetCellWidth(unsigned code, const SystemData::FontSize& size)
{
    return IsFullWidth(code) ? size.width : size.width / 2;
}

// Of a row of characters, without the space behind the last one.
int GetRowWidth(std::string_view text, const SystemData::FontSize& size)
{
    // Two full-width characters of 24 with a spacing of 2 make 26 + 26 - 2 = 50. An empty row
    // would come out negative, hence the lower bound.
    int width = 0;
    for (std::size_t i = 0; i < text.size(); i += sjis::CharLength(text, i))
        width += GetCellWidth(sjis::CharCode(text, i), size) + size.letterSpacing;
    return std::max(width - size.letterSpacing, 0);
}

} // namespace

TextLayout::TextLayout(std::uint32_t kind, std::string text, const TextFormat& format)
    : m_kind(kind), m_width(format.width), m_text(std::move(text)),
      m_plainTextLimit(std::max(g_systemData.backlogTextSize, 0) * kBacklogBytes), m_color(format.color),
      m_isCentered(format.isCentered), m_looksAhead(g_systemData.kinsoku), m_isInstant(g_systemData.timingLocked),
      m_voiceTempo(g_settings.voiceSpeed)
{
    const TextLook look = GetTextLook(kind);
    m_size = g_systemData.fontSizes[look.fontSize];
    m_fadeFrames = look.fadeFrames;
    SetKind(kind);
    m_voice.character = format.character;
    m_voice.volume = g_stateMap.GetInt(key::VoiceVolume, m_voice.volume);

    // Readings stand above their line, so the first line has to start lower. A backlog text gives
    // up that room when its first line has no reading.
    const bool hasRoomForRuby = kind & (TextKind::Message | TextKind::Complete | TextKind::Measure);
    if (hasRoomForRuby || (kind == TextKind::Backlog && HasRuby()))
        m_lineY = g_systemData.rubyHeight;
}

// Also called on a text already laid out. Characters in the list keep their delays; the new kind
// decides which codes run from here on and, if it is typed, how fast the rest appears.
void TextLayout::SetKind(std::uint32_t kind)
{
    m_kind = kind;
    const bool isReadAtOnce = kind == TextKind::Message && g_settings.showReadAtOnce && IsReadCheckDisabled();
    if (isReadAtOnce)
        m_isInstant = true;
    else if (GetTextLook(kind).isTyped)
        m_speed = g_settings.messageSpeed;
}

void TextLayout::Run()
{
    m_delay = 0;
    for (const CChar& character : m_chars)
        m_delay = std::max(m_delay, character.delay); // what is still being typed comes first
    m_readingTime = 0;
    m_isStopped = false;
    while (!m_isStopped && !IsFinished())
    {
        const Code* code = FindCode(m_position);
        if (!code)
        {
            LayoutChar(false);
            continue;
        }
        // Past the `@` and the letter. The argument is read even if the code does not apply to
        // this kind, or it would be shown as text.
        m_position += 2;
        const Argument argument = ReadArgument(*code, m_position);
        if (code->kinds & m_kind)
            (this->*code->run)(argument);
    }
    // The last line has no StartLine after it that would centre it.
    if (m_isCentered)
        CenterLine();
}

int TextLayout::GetWidth() const
{
    int width = 0;
    for (const CChar& character : m_chars)
        width = std::max(width, character.GetCell().right);
    return width;
}

int TextLayout::GetHeight() const
{
    int height = m_size.height;
    for (const CChar& character : m_chars)
        height = std::max(height, character.GetCell().bottom);
    return height;
}

bool TextLayout::HasRuby() const
{
    // A missing code is at npos, behind everything, so this asks for a reading before the first
    // `n`. Only the first line needs extra room at the top.
    return FindTextCode(m_text, 'r') < FindTextCode(m_text, 'n');
}

void TextLayout::LayoutChar(bool isExternal)
{
    const std::size_t start = m_position;
    const unsigned code = sjis::CharCode(m_text, m_position);
    m_position += sjis::CharLength(m_text, m_position);
    if (code == 0 || (!IsFullWidth(code) && sjis::IsLead(code)))
        return; // half a character ends the text
    // Before the pen moves, because a bracket counts as opening only at position 0.
    CountBrackets(code);
    AddChar(code, m_penX, m_lineY, m_size).isExternal = isExternal;
    AddToPlainText(code, isExternal);
    m_penX += GetCellWidth(code, m_size) + m_size.letterSpacing;
    // Comes after the character has taken its own delay, so only what follows waits: at speed 24,
    // three more full-width characters' time, 24.
    if (g_settings.punctuationPause && Contains(kPauses, code))
        m_delay += 3 * (32 - m_speed);
    m_readingTime += 2;
    m_hasWrapped = EndFullLine(start);
}

// Base and reading share a middle; the reading appears while the base does.
void TextLayout::LayoutRuby(const Argument&)
{
    const std::string_view base = ReadGroup(m_position);
    const std::string_view ruby = ReadGroup(m_position);
    const SystemData::FontSize& rubySize = g_systemData.fontSizes[kRubySize];
    const int baseWidth = GetRowWidth(base, m_size);
    const int rubyWidth = GetRowWidth(ruby, rubySize);
    const int width = std::max(baseWidth, rubyWidth);
    // A group is never split. At the start of a line it stays even if too wide, since a new line
    // would give it no more room.
    if (m_width > 0 && m_penX + width > m_width && !IsAtLineStart())
    {
        JustifyLine();
        StartLine();
    }

    const int start = m_delay;
    // With a base 24 wide and a reading 36 wide, the base starts 6 to the right and the reading at
    // the pen.
    int x = m_penX + (width - baseWidth) / 2;
    for (std::size_t i = 0; i < base.size(); i += sjis::CharLength(base, i))
    {
        const unsigned code = sjis::CharCode(base, i);
        CountBrackets(code);
        AddChar(code, x, m_lineY, m_size);
        AddToPlainText(code, false);
        x += GetCellWidth(code, m_size) + m_size.letterSpacing;
    }

    const int end = m_delay;
    const int lastOfBase = m_previous;
    // The reading is a chain of its own: its first character must not be fitted to the last one of
    // the base when painted. The next character of the line links to the base again.
    m_previous = -1;
    x = m_penX + (width - rubyWidth) / 2;
    for (std::size_t i = 0; i < ruby.size(); i += sjis::CharLength(ruby, i))
    {
        const unsigned code = sjis::CharCode(ruby, i);
        // Spread over the base's time by byte offset. If the base takes from 0 to 16, four
        // full-width characters start at 0, 4, 8 and 12. AddChar moves m_delay on as well, which
        // is why it is put back to the end of the base below.
        AddChar(code, x, m_lineY - rubySize.height, rubySize).delay = start + (end - start) * int(i) / int(ruby.size());
        x += GetCellWidth(code, rubySize) + rubySize.letterSpacing;
    }
    m_previous = lastOfBase;
    m_delay = end;
    m_penX += width;
    m_hasWrapped = m_width > 0 && m_penX + GetNextWidth() > m_width;
    if (m_hasWrapped)
        StartLine();
}

// Leaves the position behind the closing `@`, so two calls in a row give base and reading. Without
// one the group takes the rest of the text. The view points into m_text and lasts only until that
// changes.
std::string_view TextLayout::ReadGroup(std::size_t& position) const
{
    const std::size_t start = position;
    const std::size_t end = std::min(sjis::Find(m_text, '@', start), m_text.size());
    position = std::min(end + 1, m_text.size());
    return std::string_view(m_text).substr(start, end - start);
}

// The reference is good until the next call, as the list may move when it grows.
CChar& TextLayout::AddChar(unsigned code, int x, int y, const SystemData::FontSize& size)
{
    CChar& character = m_chars.emplace_back();
    character.code = code;
    character.position = {x, y};
    // That of a full cell even for a half-width character, as GetGlyph expects it.
    character.width = size.width;
    character.height = size.height;
    character.color = m_color;
    character.line = m_line;
    character.previous = m_previous;
    character.delay = m_delay;
    character.fadeFrames = m_fadeFrames;
    m_previous = static_cast<int>(m_chars.size()) - 1;
    // At speed 24 a full-width character takes 8, which is one update of the typing; at speed 20
    // it takes 12 and a half-width one 6.
    m_delay += IsFullWidth(code) ? 32 - m_speed : (32 - m_speed) / 2;
    return character;
}

void TextLayout::AddToPlainText(unsigned code, bool isExternal)
{
    // A full-width character needs two bytes and is dropped rather than cut in half: with a limit
    // of 100 it still fits behind 98 bytes, but not behind 99.
    if (m_plainText.size() + IsFullWidth(code) >= m_plainTextLimit)
        return;
    if (isExternal)
    {
        m_plainText += "@g";
        // The markup does not count against the limit.
        m_plainTextLimit += 2;
    }
    if (IsFullWidth(code))
        m_plainText += static_cast<char>(code >> 8);
    m_plainText += static_cast<char>(code);
}

// What is said hangs under the bracket that opened it at the start of a line.
void TextLayout::CountBrackets(unsigned code)
{
    if (!g_systemData.bracketIndent || !(m_kind & TextKind::Typeset))
        return;
    for (std::size_t i = 0; i < m_openBrackets.size(); ++i)
    {
        if (m_penX == 0 && Contains(kHanging[i].open, code))
            ++m_openBrackets[i];
        else if (m_openBrackets[i] > 0 && Contains(kHanging[i].close, code))
            --m_openBrackets[i];
    }
}

// Of the next character, behind codes that take no room. 0 where the line ends anyway or a reading follows, which
// looks for its own place.
int TextLayout::GetNextWidth() const
{
    std::size_t position = m_position;
    SystemData::FontSize size = m_size;
    while (const Code* code = FindCode(position))
    {
        if (code->letter == '@')
            break;
        position += 2;
        const Argument argument = ReadArgument(*code, position);
        if (code->letter == 'g')
            break;
        if (!(code->kinds & m_kind))
            continue;
        if (code->endsLine || code->letter == 'r')
            return 0;
        // Changes the local copy only; the code itself runs later and alters m_size then.
        if (code->letter == 's')
            ChangeSize(size, argument.number);
    }
    return position < m_text.size() ? GetCellWidth(sjis::CharCode(m_text, position), size) : 0;
}

// After the character at `last`: begins a new line when the next one does not fit, or when the line could not end
// well after it.
bool TextLayout::EndFullLine(std::size_t last)
{
    // Without a width the text never wraps by itself.
    if (m_width < 1)
        return false;
    const int room = m_width - m_penX - GetCellWidth(sjis::CharCode(m_text, m_position), m_size);
    const bool isFull = room < 0 || m_penX + GetNextWidth() > m_width;
    if (!isFull)
    {
        // Full cells that remain once the next character is placed. With a width of 240, cells of
        // 24 without spacing and the pen at 192, that is one.
        const int cells = room / std::max(m_size.width + m_size.letterSpacing, 1);
        if (!m_looksAhead || !(m_kind & TextKind::Typeset) || CanEndLater(last, cells))
            return false;
        // The line ends early here, so it is stretched over the gap.
        JustifyLine();
    }
    StartLine();
    return true;
}

// Whether the line may end behind the next character or one of the `cells` after it. Markup is not seen through: a
// line with a code in reach takes its chance.
bool TextLayout::CanEndLater(std::size_t last, int cells) const
{
    constexpr int kLookAhead = 3;
    // The second test keeps the loop inside the text: its last round reads the character that
    // starts up to 2 * cells + 4 bytes behind `last`.
    if (cells > kLookAhead || m_text.size() - last <= 2 * static_cast<std::size_t>(cells) + 4)
        return true;
    const auto behind = [this](std::size_t position) { return position + sjis::CharLength(m_text, position); };
    for (int i = 0; i <= cells; ++i, last = behind(last))
    {
        const std::size_t end = behind(last);
        // The line would end with the character at `end`. Take `あ「い` with no cell left after the
        // bracket: the line must not end with `「`, so it ends behind `あ` and the bracket opens the
        // next one.
        if (m_text[last] == '@' || (!Contains(kNeverLast, sjis::CharCode(m_text, end)) &&
                                    !Contains(kNeverFirst, sjis::CharCode(m_text, behind(end)))))
            return true;
    }
    return false;
}

void TextLayout::StartLine()
{
    // Must come before m_lineStart moves on, while the finished line is still the current one.
    if (m_isCentered)
        CenterLine();
    const bool isIndented = m_hangsBrackets && std::ranges::any_of(m_openBrackets, [](int open) { return open > 0; });
    m_penX = isIndented ? m_size.width + m_size.letterSpacing : 0;
    m_lineY += m_size.height + m_size.lineSpacing;
    ++m_line;
    m_lineStart = m_chars.size();
    m_centerShift = 0;
    m_looksAhead = g_systemData.kinsoku;
}

// By its first and its last character, which counts as a full cell. A line that grows is centred anew.
void TextLayout::CenterLine()
{
    if (IsAtLineStart())
        return;
    const std::span line(m_chars.begin() + m_lineStart, m_chars.end());
    // Width 300 and three cells of 20 from 0 to 60 give a shift of 120. If a fourth is then added
    // at 180, taking off the earlier 120 leaves -10, and the line runs from 110 to 190. With no
    // width the line is centred on the text's own position.
    int shift = (m_width + line.front().position.x - m_size.width - line.back().position.x) / 2 - m_centerShift;
    if (m_width > 0) // nothing leaves the line
    {
        for (const CChar& character : line)
            shift = std::min(shift, m_width - character.GetCell().right);
        // Comes second so that the left edge wins when the line is wider than its room.
        for (const CChar& character : line)
            shift = std::max(shift, -character.position.x);
    }
    for (CChar& character : line)
        character.position.x += shift;
    m_penX += shift;
    m_centerShift += shift;
}

// Spreads the line so that the pen would stand at the full width.
void TextLayout::JustifyLine()
{
    // An empty line has nothing to spread, and the pen is the divisor below.
    if (m_penX <= 0)
        return;
    // With the pen at 200 and a width of 220, a character at 100 moves to 110. The pen itself
    // stays, so StartLine has to follow.
    for (CChar& character : std::span(m_chars.begin() + m_lineStart, m_chars.end()))
        character.position.x = character.position.x * m_width / m_penX;
}
