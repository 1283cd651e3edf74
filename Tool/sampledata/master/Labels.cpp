/*
 * Carries out one word of a source line on a game record, with no table of labels but the record's
 * own field list. For most words the list is walked twice: FindField() turns the label into a
 * position, then a second walk writes there, so a list must show its fields in the same order each
 * time. Sub-events lead back into SetEventField(), so one word can reach down several levels.
 * Errors go to SpriteLine::Fail(), which the code relies on not to return.
 */
#include "sampledata/master/Labels.h"

#include "host/Text.h"
#include "sampledata/Text.h"
#include "sampledata/master/Terms.h"
#include "waza/event/EventVal.h"
#include "waza/event/body/EventAngleEx.h"
#include "waza/event/body/EventChange.h"
#include "waza/event/fight/EventHit.h"
#include "waza/event/fight/EventInput.h"
#include "waza/event/show/EventEffect.h"
#include "waza/event/show/EventSound.h"
#include "waza/file/ToolFields.h"

#include <algorithm>
#include <charconv>
#include <climits>

namespace sampledata
{
namespace
{

// One entry of a field list. Its pointers hold only while the list stands at it.
struct Field
{
    std::string label = {}; // UTF-8
    ToolType type = ToolType::Int;
    // A visit sets one of the five pointers, and that one tells the kind of field. type and count
    // belong to numbers; elsewhere count stays 0.
    void* numbers = nullptr;
    std::size_t count = 0;
    std::string* text = nullptr;
    CTerm* term = nullptr;
    CTermChange* list = nullptr;
    SubEvents* slots = nullptr;
    int slot = 0;
};

// Shows each field of a list to a function.
class FieldVisitor : public ToolFields
{
public:
    explicit FieldVisitor(std::function<void(const Field&)> visit) : m_visit(std::move(visit)) {}

    bool IsReading() const override { return false; }
    bool HasFailed() const override { return false; }
    void SetFailed() override {}
    bool RecordHeader(int) override { return true; }

    void Numbers(const char* label, ToolType type, void* elements, std::size_t count) override
    {
        // A pair is shown as two ints, so three pairs make six elements, and [3] is the second
        // half of the second pair.
        const bool isPair = type == ToolType::Pair;
        m_visit({host::ToUtf8(label), isPair ? ToolType::Int : type, elements, isPair ? 2 * count : count});
    }

    void Lenient(const char* label, int& value) override { (*this)(label, value); }
    void Lenient(const char* label, std::uint32_t& value) override { (*this)(label, value); }
    void Lenient(const char* label, std::uint8_t& value) override { VisitAs<int>(label, value); }
    void Lenient(const char* label, float& value) override { VisitAs<double>(label, value); }

    void Term(const char* name, CTerm& term) override { m_visit({.label = name, .term = &term}); }

    void TermList(CTermChange& list) override
    {
        // The three entries share one list pointer, so AssignWhole() tells them apart by their
        // label.
        for (const char* name : {"if", "do", "join"})
            m_visit({.label = name, .list = &list});
    }

    void Slots(SubEvents& slots) override
    {
        for (const SlotRow& row : slots.GetRows())
            m_visit({.label = host::ToUtf8(row.name), .slots = &slots, .slot = row.slot});
    }

protected:
    void Text(const char* label, std::string& text) override { m_visit({.label = host::ToUtf8(label), .text = &text}); }
    bool BeginBlock(const char*) override { return true; }
    void EndBlock() override {}

private:
    // Shows a byte or a float through a wider local copy and takes the copy back after the visit.
    // The Field points to that copy, so a write after m_visit has returned would be lost.
    template <class Wide, class Number>
    void VisitAs(const char* label, Number& value)
    {
        Wide wide = value;
        (*this)(label, wide);
        value = static_cast<Number>(wide);
    }

    std::function<void(const Field&)> m_visit;
};

// Carries out one word of a line.
class Setter
{
public:
    Setter(const SpriteLine& line, const MasterNames& names) : m_line(line), m_names(names) {}

    void SetField(std::string_view word, const FieldList& fields) const;
    void SetEventField(std::string_view word, CEventObject& event) const;

private:
    int FindField(std::string_view label, const FieldList& fields) const;
    void Assign(const FieldList& fields, int position, int element, std::string_view value) const;
    void AssignWhole(const Field& field, std::string_view value) const;
    void Store(const Field& field, std::size_t element, double number) const;
    std::vector<double> ReadNumbers(std::string_view text) const;

    void SetMainValue(std::string_view value, CEventObject& event) const;
    CValRandom ReadTrack(std::string_view text) const;
    void ReadTrackEnd(std::string_view text, ValueBase& base, int& value, int& range) const;
    std::vector<SoundChoice> ReadChoices(std::string_view text) const;

    const SpriteLine& m_line;
    const MasterNames& m_names;
};

FieldList FieldsOf(CEventObject& event)
{
    return [&event](ToolFields& f) { event.Fields(f); };
}

// Calls `use` while the list stands at the field with that position.
void VisitField(const FieldList& fields, int position, const std::function<void(const Field&)>& use)
{
    int at = 0;
    FieldVisitor visitor([&](const Field& field) {
        if (at++ == position)
            use(field);
    });
    fields(visitor);
}

// Cuts `mark` and the number behind it from the end of a label.
int TakeIndex(std::string_view& label, char mark, int otherwise)
{
    // from_chars stops behind the number, so the bracket that closes [3] needs no handling. Where
    // no number follows the mark, the fallback stays as it was.
    const std::size_t at = label.rfind(mark);
    if (at == std::string_view::npos)
        return otherwise;
    std::from_chars(label.data() + at + 1, label.data() + label.size(), otherwise);
    label = label.substr(0, at);
    return otherwise;
}

// Exact labels and slot numbers come first, and the # number, counted from 1, picks among them.
// Only when there are none may a part of a label stand in, and then it must fit one field. With
// Speed, Speed and MaxSpeed, Speed#2 gives position 1, Max gives 2, and Spee fails because it fits
// three.
int Setter::FindField(std::string_view label, const FieldList& fields) const
{
    const int wanted = TakeIndex(label, '#', 1);
    std::vector<std::string> labels;
    std::vector<int> same;
    std::vector<int> alike;
    FieldVisitor visitor([&](const Field& field) {
        const int position = static_cast<int>(labels.size());
        if (field.label == label || (field.slots && std::to_string(field.slot) == label))
            same.push_back(position);
        else if (field.label.find(label) != std::string::npos)
            alike.push_back(position);
        labels.push_back(field.label);
    });
    fields(visitor);

    if (wanted >= 1 && wanted <= std::ssize(same))
        return same[wanted - 1];
    if (same.empty() && alike.size() == 1 && wanted == 1)
        return alike[0];
    std::string choices;
    for (int i = 0; i < std::ssize(labels); ++i)
        choices += alike.empty() || std::ranges::count(alike, i) ? ' ' + labels[i] : "";
    m_line.Fail("\"" + std::string(label) + "\" names no single field of these:" + choices);
}

void Setter::SetField(std::string_view word, const FieldList& fields) const
{
    // The first of the two signs decides the form. A/B=1 hands B=1 on to the sub-event A, while
    // A=x/y gives the field A the value x/y.
    const std::size_t end = word.find_first_of("=/");
    if (end == std::string_view::npos)
        m_line.Fail("\"" + std::string(word) + "\" should be LABEL=VALUE");
    std::string_view label = word.substr(0, end);
    const std::string_view rest = word.substr(end + 1);
    // The element is cut off before FindField() cuts off the # number, so both together are
    // written as Speed#2[3].
    const int element = TakeIndex(label, '[', 0);
    const int position = FindField(label, fields);
    if (word[end] == '=')
        return Assign(fields, position, element, rest);

    VisitField(fields, position, [&](const Field& field) {
        if (!field.slots)
            m_line.Fail(field.label + " is no sub-event");
        SetEventField(rest, field.slots->Open(field.slot));
    });
}

// Nothing is stored until the walk reaches the named position, where the value is read; until then
// numbers is empty. From there the numbers run on: 1,2,3 for element 1 of a field with two puts 1
// there and the rest into the next numeric elements.
void Setter::Assign(const FieldList& fields, int position, int element, std::string_view value) const
{
    int at = 0;
    std::vector<double> numbers;
    std::size_t stored = 0;
    FieldVisitor visitor([&](const Field& field) {
        const bool isNamed = at++ == position;
        if (isNamed && !field.numbers)
            return AssignWhole(field, value);
        if (isNamed)
            numbers = ReadNumbers(value);
        // The cast turns a negative element into a huge one, so this test catches both ends.
        if (isNamed && static_cast<std::size_t>(element) >= field.count)
            m_line.Fail(field.label + " has no element " + std::to_string(element));
        for (std::size_t i = isNamed ? element : 0; i < field.count && stored < numbers.size(); ++i)
            Store(field, i, numbers[stored++]);
    });
    fields(visitor);
    // Numbers can be left over at the end of the list, after the earlier ones were stored. The
    // second test catches a walk that never reached the position.
    if (stored < numbers.size() || at <= position)
        m_line.Fail("\"" + std::string(value) + "\" is more than the fields can take");
}

// For a slot, `none` removes the sub-event, `on` just opens it, and any other value opens it and
// sets its main value. Each `if` adds a condition, while `do` and `join` replace what the list
// had.
void Setter::AssignWhole(const Field& field, std::string_view value) const
{
    if (field.text)
        *field.text = ToSjis(value);
    else if (field.term)
        *field.term = ReadTerm(m_line, value, field.term->m_nStartGroupIndex, m_names);
    else if (field.slots && value == "none")
        field.slots->Remove(field.slot);
    else if (field.slots && value == "on")
        field.slots->Open(field.slot);
    else if (field.slots)
        SetMainValue(value, field.slots->Open(field.slot));
    else if (field.label == "if")
        field.list->Add(ReadTerm(m_line, value, kTermRoot, m_names));
    else if (field.label == "do")
        field.list->action = ReadTerm(m_line, value, kTermAction, m_names);
    else if (value == "or" || value == "and")
        field.list->mode = value == "or" ? CTermChange::Mode::Or : CTermChange::Mode::And;
    else
        m_line.Fail("terms are joined by `and` or `or`");
}

std::vector<double> Setter::ReadNumbers(std::string_view text) const
{
    std::vector<double> numbers;
    for (const std::string_view part : Split(text, ','))
    {
        double fraction = 0;
        const auto [end, error] = std::from_chars(part.data(), part.data() + part.size(), fraction);
        // A dot does not make a fraction, as names like Effects.Spark have one too, so the whole
        // part must parse. Numbers without a dot go through MasterNames, which also knows
        // hexadecimal.
        if (part.find('.') != std::string_view::npos && error == std::errc() && end == part.data() + part.size())
            numbers.push_back(fraction);
        else
            std::ranges::copy(m_names.ReadNumbers(m_line, part), std::back_inserter(numbers));
    }
    return numbers;
}

void Setter::Store(const Field& field, std::size_t element, double number) const
{
    void* place = static_cast<char*>(field.numbers) + element * GetSize(field.type);
    if (field.type == ToolType::Double)
    {
        std::memcpy(place, &number, sizeof number);
        return;
    }
    const bool isSmall = field.type == ToolType::Short || field.type == ToolType::Bool;
    // A Short takes 0 to 65535 and a Bool 0 or 1, so both refuse -1. The other types that get here
    // have the range of int.
    const int largest = !isSmall ? INT_MAX : field.type == ToolType::Short ? 0xFFFF : 1;
    // The range is tested before the cast, since casting a double beyond int is undefined. The
    // last test refuses fractions: 2.5 becomes 2 and differs.
    if (number < (isSmall ? 0 : INT_MIN) || number > largest || number != static_cast<int>(number))
        m_line.Fail(field.label + " cannot hold that number");
    const int whole = static_cast<int>(number);
    std::memcpy(place, &whole, GetSize(field.type));
}

void Setter::SetEventField(std::string_view word, CEventObject& event) const
{
    if (word.find_first_of("=/") == std::string_view::npos)
        SetMainValue(word, event);
    else
        SetField(word, FieldsOf(event));
}

// The type of the event decides what its main value is. Angle corrections and effects pass it down
// to a sub-event that is opened for it. An event of a type not named here takes it from its first
// field on, so several numbers fill several fields.
void Setter::SetMainValue(std::string_view value, CEventObject& event) const
{
    if (auto* random = dynamic_cast<CEventValRandom*>(&event))
        random->value = ReadTrack(value);
    else if (auto* plain = dynamic_cast<CEventVal*>(&event))
    {
        const CValRandom track = ReadTrack(value);
        // The plain value has no place for a range, so 5~2 is refused instead of losing its range.
        if (track.startRange || track.endRange)
            m_line.Fail("this track has no random range");
        plain->value = {track.startType, track.startValue, track.endType, track.endValue};
    }
    else if (auto* correction = dynamic_cast<CEventAngleEx*>(&event))
        SetMainValue(value, correction->sub.Open(CEventAngleEx::kCorrection));
    else if (auto* effect = dynamic_cast<CEventEffect*>(&event))
        SetMainValue(value, effect->sub.Open(CEventEffect::kMove));
    else if (auto* hit = dynamic_cast<CEventHit*>(&event))
        hit->sub.Open<CEventTerm>(CEventHit::kPower).term.values = {m_names.ReadNumber(m_line, value)};
    else if (auto* sound = dynamic_cast<CEventSe*>(&event))
        sound->choices = ReadChoices(value);
    else if (auto* voice = dynamic_cast<CEventVoice*>(&event))
    {
        // One number is a category, while a sound's name gives two, its group and number, and so
        // means choices. Only the text before the first colon counts here, which keeps the chance
        // in A:30,B:70 out of the lookup.
        const std::vector<int> numbers = m_names.ReadNumbers(m_line, Split(value, ':')[0]);
        voice->source = numbers.size() == 1 ? CEventVoice::Source::OwnTable : CEventVoice::Source::Choices;
        if (numbers.size() == 1)
            voice->category = numbers[0];
        else
            voice->choices = ReadChoices(value);
    }
    else if (dynamic_cast<CEventChange*>(&event) || dynamic_cast<CEventPartnerAttack*>(&event))
        SetField("do=" + std::string(value), FieldsOf(event));
    else
        Assign(FieldsOf(event), 0, 0, value);
}

// END, or START..END.
CValRandom Setter::ReadTrack(std::string_view text) const
{
    // Without dots both ends are read from the whole text, so 5 starts and ends at 5. In
    // prev..10~3 the start has the base Previous and value 0, and the end is 10 with range 3.
    const std::size_t dots = text.find("..");
    CValRandom track;
    ReadTrackEnd(text.substr(0, dots), track.startType, track.startValue, track.startRange);
    ReadTrackEnd(dots == std::string_view::npos ? text : text.substr(dots + 2), track.endType, track.endValue,
                 track.endRange);
    return track;
}

// [prev|start][NUMBER][~RANGE]
void Setter::ReadTrackEnd(std::string_view text, ValueBase& base, int& value, int& range) const
{
    const std::vector<std::string_view> parts = Split(text, '~');
    std::string_view number = parts[0];
    for (const auto& [word, meant] : {std::pair{"prev", ValueBase::Previous}, {"start", ValueBase::Start}})
    {
        if (!number.starts_with(word))
            continue;
        base = meant;
        number.remove_prefix(std::strlen(word));
    }
    // Behind a word the number may be missing: prev gives 0 and prev-5 gives -5, both with the
    // base Previous.
    value = number.empty() && base != ValueBase::Zero ? 0 : m_names.ReadNumber(m_line, number);
    range = parts.size() > 1 ? m_names.ReadNumber(m_line, parts[1]) : 0;
}

// NAME[:CHANCE],...; without chances all are equally likely.
std::vector<SoundChoice> Setter::ReadChoices(std::string_view text) const
{
    // Commas are cut first, so a sound must be given by name. A written 2,5 falls apart into two
    // choices of one number each, which are refused.
    const std::vector<std::string_view> names = Split(text, ',');
    const int count = static_cast<int>(names.size());
    std::vector<SoundChoice> choices;
    for (const std::string_view choice : names)
    {
        const std::vector<std::string_view> parts = Split(choice, ':');
        const std::vector<int> sound = m_names.ReadNumbers(m_line, parts[0]);
        if (sound.size() != 2)
            m_line.Fail("\"" + std::string(parts[0]) + "\" is no sound");
        // The equal share is rounded up so that the shares do not add up to less than 100: three
        // names get (100 + 2) / 3 = 34 each.
        const int chance = parts.size() > 1 ? m_names.ReadNumber(m_line, parts[1]) : (100 + count - 1) / count;
        choices.push_back({sound[0], sound[1], chance, 1});
    }
    return choices;
}

} // namespace

void SetField(const SpriteLine& line, std::string_view word, const FieldList& fields, const MasterNames& names)
{
    Setter(line, names).SetField(word, fields);
}

void SetEventField(const SpriteLine& line, std::string_view word, CEventObject& event, const MasterNames& names)
{
    Setter(line, names).SetEventField(word, event);
}

} // namespace sampledata
