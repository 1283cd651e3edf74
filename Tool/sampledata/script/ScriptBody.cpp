/*
 * Turns the lines of a script into code, in one pass from top to bottom. Compile works through a
 * block, and CompileLine sends each line to the story, to a statement or to a change of a
 * variable; statements with a block call Compile again for it. The lines still to come are shared
 * in m_rest, so a statement can take further lines that belong to it, such as `else` or the rest
 * of a message. Jumps ahead are emitted first and landed once their target is reached; those of
 * `goto` wait for Finish, which must come after the last Compile.
 */
#include "sampledata/script/ScriptBody.h"

#include <algorithm>
#include <utility>

namespace sampledata
{
namespace
{

// Sources are UTF-8, while plain literals are what the game's files hold.
std::string_view Utf8(const char8_t* text)
{
    return reinterpret_cast<const char*>(text);
}

const std::map<std::string_view, Opcode> kChanges = {
    {"=", Opcode::Assign},     {"+=", Opcode::AddTo},        {"-=", Opcode::SubtractFrom},  {"*=", Opcode::MultiplyBy},
    {"/=", Opcode::DivideBy},  {"%=", Opcode::RemainderBy},  {"|=", Opcode::OrTo},          {"&=", Opcode::AndTo},
    {"^=", Opcode::XorTo},     {"<<=", Opcode::ShiftLeftBy}, {">>=", Opcode::ShiftRightBy}, {"++", Opcode::Increment},
    {"--", Opcode::Decrement},
};

Expression Number(int value)
{
    return {.number = value};
}

Expression Text(std::string text)
{
    return {.kind = Expression::Text, .text = std::move(text)};
}

const std::map<std::string_view, std::string_view> kOpposites = {
    {"==", "!="}, {"!=", "=="}, {"<", ">="}, {">=", "<"}, {">", "<="}, {"<=", ">"},
};

// A condition, or the opposite one, as a comparison: `not (x > 5)` is `x <= 5`, and `x` alone is `x != 0`.
Expression Compare(const Expression& condition, bool holds)
{
    // Each `not` is peeled off by turning the wanted answer round. What is no comparison is then
    // compared with 0 as a whole, so the lookup of the opposite always finds one: `not x` becomes
    // `x == 0`. Sides are not swapped, so `5 < x` and `x > 5` remain different.
    if (condition.kind == Expression::Unary && condition.text == "not")
        return Compare(condition.operands[0], !holds);
    Expression result = condition;
    if (condition.kind != Expression::Binary || !kOpposites.contains(condition.text))
        result = {.kind = Expression::Binary, .text = "!=", .operands = {condition, Number(0)}};
    if (!holds)
        result.text = kOpposites.at(result.text);
    return result;
}

// Asked twice, chance gives two answers.
bool IsRandom(const Expression& expression)
{
    // Searches the operands at any depth. `Random(2) == 0` and `Random(2) != 0` look like
    // opposites, yet both can fail when each throws its own number.
    return (expression.kind == Expression::Call && expression.text == "Random") ||
           std::ranges::any_of(expression.operands, IsRandom);
}

constexpr const char* kWatched = "isWatched"; // a global variable, when the scripts have it

// What a message shows beside its text.
struct Speech
{
    // The defaults describe text that is told: no character, no row, and the text begins with the
    // line. An empty name is what CompileStory tests for.
    int character = -1;
    int row = -1;
    std::string name = {};
    std::size_t start = 0; // of the text in the line
};

// Quotations that are still open at the end of the text.
int CountOpenQuotes(std::string_view text)
{
    // Stepping by bytes is enough, as the start of one UTF-8 character never appears inside
    // another. Both kinds of quotation share one count, and it falls below 0 when more are closed
    // than opened, so callers ask for more than 0.
    int open = 0;
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        for (const char8_t* quote : {u8"「", u8"『"})
            open += text.substr(i).starts_with(Utf8(quote));
        for (const char8_t* quote : {u8"」", u8"』"})
            open -= text.substr(i).starts_with(Utf8(quote));
    }
    return open;
}

// One word, and a quotation from there to the end of the line or beyond.
bool LooksSpoken(std::string_view text, std::size_t quote)
{
    // Decides whether an unknown name is a fault or the line is simply told. Punctuation, a wide
    // space, `@` or `{` before the quotation speaks against a name, and so does nothing at all
    // before it.
    const std::string_view name = text.substr(0, quote);
    for (const char8_t* sign : {u8"、", u8"。", u8"…", u8"　", u8"@", u8"{"})
        if (name.find(Utf8(sign)) != std::string_view::npos)
            return false;
    return !name.empty() && (text.ends_with(Utf8(u8"」")) || text.ends_with(Utf8(u8"』")) || CountOpenQuotes(text) > 0);
}

// `Name「...」` and `Name(expression)「...」` are spoken when the name is known; all else is told.
Speech FindSpeaker(const ScriptLine& line, const ScriptSpeakers& speakers)
{
    // A mark that is missing gives npos, the largest value, so the smaller one is the first mark
    // that exists.
    const std::size_t quote = std::min(line.text.find(Utf8(u8"「")), line.text.find(Utf8(u8"『")));
    if (quote == std::string::npos)
        return {};
    std::string name = line.text.substr(0, quote);
    std::string expression;
    if (const std::size_t open = name.find('('); open != std::string::npos && name.ends_with(')'))
    {
        // Leaves out both brackets: in `Ann(sad)` the bracket opens at 3 of 8 characters, which
        // gives 3 characters from 4 on.
        expression = name.substr(open + 1, name.size() - open - 2);
        name.resize(open);
    }
    const auto speaker = speakers.find(name);
    if (speaker == speakers.end())
    {
        if (LooksSpoken(line.text, quote))
            line.Fail("nobody is called " + name + "; a line that is told ends with a point");
        return {};
    }

    constexpr int kAsShown = -2; // the expression that the character has on screen
    int row = speaker->second.rows.empty() ? -1 : kAsShown;
    if (!expression.empty())
    {
        const auto found = speaker->second.rows.find(expression);
        if (found == speaker->second.rows.end())
            line.Fail(NoExpression(*speaker, expression));
        row = found->second;
    }
    // The text starts at the quotation mark, not behind it, because CompileStory counts open
    // quotations in it.
    return {speaker->second.character, row, name, quote};
}

} // namespace

// The flag tells which statements may have lines below them. `else` is missing on purpose of the
// lookup: If takes it from m_rest, so one that gets to CompileLine has no `if`.
const std::map<std::string_view, ScriptBody::Statement> ScriptBody::s_statements = {
    {"var", {&ScriptBody::Var}},       {"if", {&ScriptBody::If, true}}, {"while", {&ScriptBody::While, true}},
    {"for", {&ScriptBody::For, true}}, {"break", {&ScriptBody::Break}}, {"continue", {&ScriptBody::Continue}},
    {"label", {&ScriptBody::Label}},   {"goto", {&ScriptBody::GoTo}},   {"choose", {&ScriptBody::Choose, true}},
    {"return", {&ScriptBody::Return}}, {"end", {&ScriptBody::End}},
};

void ScriptBody::Compile(const std::vector<ScriptLine>& block)
{
    // Blocks nest, so the lines left in the outer block are set aside and put back at the end.
    // Without that, If could not see the `else` that follows its block. m_rest is a view, so the
    // block has to outlive the call.
    const auto outer = std::exchange(m_rest, block);
    while (!m_rest.empty())
        CompileLine(TakeLine());
    m_rest = outer;
}

void ScriptBody::Finish()
{
    // Labels belong to this body alone; a `goto` in a function does not find one in the main code.
    for (const Goto& leap : m_gotos)
    {
        const auto label = m_labels.find(leap.label);
        if (label == m_labels.end())
            leap.line->Fail("there is no label " + leap.label + " here");
        m_code.Land(leap.jump, label->second);
    }
}

const ScriptLine& ScriptBody::TakeLine()
{
    const ScriptLine& line = m_rest.front();
    // The line leaves m_rest before it is compiled, so that its statement finds the following line
    // in front. There must be a line left.
    m_rest = m_rest.subspan(1);
    m_code.BeginLine(line);
    return line;
}

void ScriptBody::CompileLine(const ScriptLine& line)
{
    const auto checkBlock = [&](bool hasBlock) {
        // The fault is reported at the first line of the block, as that is the one out of place.
        if (!hasBlock && !line.block.empty())
            line.block.front().Fail("nothing can stand below the line before");
    };
    if (line.isStory)
    {
        checkBlock(false);
        CompileStory(line);
        return;
    }

    ScriptReader reader(line);
    for (const auto& [word, statement] : s_statements)
    {
        if (reader.Take(word))
        {
            checkBlock(statement.hasBlock);
            (this->*statement.compile)(line, reader);
            reader.ExpectEnd();
            return;
        }
    }
    if (reader.Take("else"))
        line.Fail("else without if");
    checkBlock(false);
    CompileChange(line);
}

void ScriptBody::Call(const char* command, std::vector<Expression> arguments)
{
    // One empty name for each argument keeps both lists equally long. They are counted here,
    // before the arguments are moved away.
    const std::vector<std::string> names(arguments.size());
    m_code.EmitCall({.kind = Expression::Call, .text = command, .operands = std::move(arguments), .names = names});
}

// The story

// One message: what a character says up to the closing quotation mark, or the lines of a paragraph.
void ScriptBody::CompileStory(const ScriptLine& line)
{
    const Speech speech = FindSpeaker(line, m_speakers);
    const bool isSpoken = !speech.name.empty();
    std::string text = line.text.substr(speech.start);
    // Asked again after each added line, with the text as it is by then. A quotation runs on over
    // the start of a paragraph until it is closed; told text stops at a new paragraph or where
    // somebody speaks.
    const auto goesOn = [&] {
        if (m_rest.empty() || !m_rest.front().isStory)
            return false;
        if (isSpoken)
            return CountOpenQuotes(text) > 0;
        return !m_rest.front().startsNew && FindSpeaker(m_rest.front(), m_speakers).name.empty();
    };
    m_code.SeeStory(line);
    while (goesOn())
    {
        const ScriptLine& next = TakeLine();
        m_code.SeeStory(next);
        text += "@n" + next.text;
    }
    if (isSpoken && CountOpenQuotes(text) > 0)
        line.Fail("the quotation is not closed");
    m_code.BeginLine(line); // a fault is one of the whole message
    Call("Message",
         {Number(speech.character), Number(speech.row), Text(speech.name), ScriptReader::ParseText(line, text)});
}

// choose              a question to the player
//     "answer"        with what follows from it below
//     "answer" if x   can be taken when x is true
//     cancel          no answer
//     timeout 5s      too late
// When no answer can be taken, and there is neither of the last two, the scene goes on behind all of them. Of two with
// opposite conditions one always can.
//
// The game saves itself there, unless the scripts' global `isWatched` says that nobody plays. The choice is then only
// a place to go back to.
void ScriptBody::Choose(const ScriptLine& line, ScriptReader& reader)
{
    const char* command = reader.Take("balloon") ? "SelectWithBalloon" : "Select";
    Expression isSaved = Number(1);
    // When the global exists, code is emitted that calls SetBackToChoice if it is not 0 and jumps
    // over that call otherwise. The command below is then told to save only when it is 0.
    if (m_code.Find(kWatched))
    {
        const Expression isWatched{.kind = Expression::Name, .text = kWatched};
        m_code.EmitAs(ValueType::Number, isWatched);
        const std::size_t played = m_code.JumpAhead(Opcode::JumpIfZero);
        Call("SetBackToChoice", {Number(1)});
        m_code.Land(played);
        isSaved = {.kind = Expression::Unary, .text = "not", .operands = {isWatched}};
    }
    int count = 0;
    int canCancel = 0;
    Expression timeLimit;
    // Runs parallel to the lines of the block, so each line must add exactly one value. Answers
    // count up from 0 and the other two have fixed values: an answer, `cancel` and another answer
    // give 0, -1, 1.
    std::vector<int> values; // that the command gives for each line
    std::vector<Expression> conditions;
    bool isAnswered = false; // whatever they say
    for (const ScriptLine& answer : line.block)
    {
        ScriptReader words(answer);
        m_code.BeginLine(answer);
        if (words.Take("cancel"))
        {
            canCancel = 1;
            values.push_back(-1);
            isAnswered = true;
        }
        else if (words.Take("timeout"))
        {
            timeLimit = words.TakeExpression();
            values.push_back(-2);
            isAnswered = true;
        }
        else
        {
            const Expression text = words.TakeExpression();
            Expression disabled;
            if (words.Take("if"))
            {
                const Expression condition = words.TakeExpression();
                // After `if x > 5`, the opposite of `if x <= 5` is again `x > 5` and is found in
                // the list, so one of the two can always be taken. It works in either order.
                const bool hasOpposite = std::ranges::count(conditions, Compare(condition, false)) > 0;
                isAnswered = isAnswered || (hasOpposite && !IsRandom(condition));
                conditions.push_back(Compare(condition, true));
                disabled = {.kind = Expression::Unary, .text = "not", .operands = {condition}};
            }
            else
                isAnswered = true;
            // Emitted while the answers are read, so all of them are set before the command below
            // asks the question.
            Call("SetChoiceEnabled", {Number(count), text, disabled});
            values.push_back(count++);
        }
        words.ExpectEnd();
    }
    if (count == 0)
        line.Fail("there is nothing to choose from");

    Call(command, {Number(0), Number(canCancel), isSaved, timeLimit});
    // The comparisons below overwrite A, so the answer needs a variable of its own to be loaded
    // from for each of them.
    const ScriptVariable answer = m_code.NewVariable(ValueType::Number);
    m_code.Assign(answer);
    std::vector<std::size_t> ends;
    for (std::size_t i = 0; i < values.size(); ++i)
    {
        // The answer waits on the stack while A takes the value it is compared with.
        m_code.Load(answer);
        m_code.Add(Opcode::PushRegister, 0);
        m_code.Add(Opcode::SetA, values[i]);
        m_code.Add(Opcode::PopRegister, 1);
        m_code.Add(Opcode::Equal);
        const std::size_t next = m_code.JumpAhead(Opcode::JumpIfZero);
        // The last test fails only if no line matched. When an answer is certain that cannot
        // happen, and the jump is marked as unused; otherwise it is marked as the way without an
        // answer.
        const bool isLast = i + 1 == values.size();
        if (isLast && isAnswered)
            m_code.MarkUnused(next); // it is one of them
        else if (isLast)
            m_code.MarkUnanswered(next);
        Compile(line.block[i].block);
        // Leads behind the whole choice. It has to come before `next` lands, or a block that is
        // done would run into the following test.
        ends.push_back(m_code.JumpAhead(Opcode::Jump));
        m_code.Land(next);
    }
    for (const std::size_t end : ends)
        m_code.Land(end);
}

// Variables

void ScriptBody::Var(const ScriptLine&, ScriptReader& reader)
{
    const std::string name = reader.TakeName();
    // Without `=`, the default expression provides both the type and the first value.
    const Expression value = reader.Take("=") ? reader.TakeExpression() : Expression();
    const ScriptVariable variable = m_code.Declare(name, m_code.GetType(value));
    m_code.Emit(value);
    m_code.Assign(variable);
}

// A new value for a variable, or a call.
void ScriptBody::CompileChange(const ScriptLine& line)
{
    // Reads the name and looks for a sign behind it, as in `hp += 5`. If there is none, a second
    // reader starts the line afresh, which must then be a call as a whole.
    ScriptReader reader(line);
    const std::string name = reader.TakeName();
    for (const auto& [sign, opcode] : kChanges)
    {
        if (!reader.Take(sign))
            continue;
        const auto variable = m_code.Find(name);
        if (!variable)
            line.Fail("unknown variable " + name);
        if (variable->type == ValueType::Text && sign != "=" && sign != "+=")
            line.Fail(name + " is a text");
        // `++` and `--` have no value behind them. For the others it is computed before the opcode
        // that applies it to the variable.
        if (opcode != Opcode::Increment && opcode != Opcode::Decrement)
            m_code.EmitAs(variable->type, reader.TakeExpression());
        m_code.Add(opcode, variable->index);
        reader.ExpectEnd();
        return;
    }

    ScriptReader whole(line);
    const Expression call = whole.TakeExpression();
    whole.ExpectEnd();
    if (call.kind != Expression::Call)
        line.Fail("this line does nothing");
    m_code.EmitCall(call);
}

// Ways through the code

void ScriptBody::If(const ScriptLine& line, ScriptReader& reader)
{
    m_code.EmitAs(ValueType::Number, reader.TakeExpression());
    const std::size_t otherwise = m_code.JumpAhead(Opcode::JumpIfZero);
    Compile(line.block);
    // The `else` is no part of this block but the next line of the outer one. A reader of its own
    // looks at it, so the line stays in m_rest unless it is taken below.
    if (m_rest.empty() || !ScriptReader(m_rest.front()).Take("else"))
    {
        m_code.Land(otherwise);
        return;
    }

    // Ends the true case before the false one begins; emitted after the landing, it would be run
    // in the false case instead.
    const std::size_t end = m_code.JumpAhead(Opcode::Jump);
    m_code.Land(otherwise);
    const ScriptLine& other = TakeLine();
    ScriptReader words(other);
    words.Expect("else");
    if (words.Take("if"))
        If(other, words);
    else
        Compile(other.block);
    words.ExpectEnd();
    m_code.Land(end);
}

void ScriptBody::While(const ScriptLine& line, ScriptReader& reader)
{
    // Lies before the condition, so that it is computed anew in each round.
    const std::size_t start = m_code.Here();
    m_code.EmitAs(ValueType::Number, reader.TakeExpression());
    CompileLoop(line, start, {});
}

// for i = 1 to 10
void ScriptBody::For(const ScriptLine& line, ScriptReader& reader)
{
    const ScriptVariable counter = m_code.Declare(reader.TakeName(), ValueType::Number);
    reader.Expect("=");
    m_code.EmitAs(ValueType::Number, reader.TakeExpression());
    m_code.Assign(counter);
    reader.Expect("to");
    m_code.EmitAs(ValueType::Number, reader.TakeExpression());
    // The end is computed once and kept in a variable without a name, so changes made in the loop
    // do not move it. It is included: `1 to 3` runs three times and leaves the counter at 4, and
    // `3 to 2` does not run at all.
    const ScriptVariable last = m_code.NewVariable(ValueType::Number);
    m_code.Assign(last);

    const std::size_t start = m_code.Here();
    m_code.Load(counter);
    m_code.Add(Opcode::PushRegister, 0);
    m_code.Load(last);
    m_code.Add(Opcode::PopRegister, 1);
    m_code.Add(Opcode::LessOrEqual);
    CompileLoop(line, start, counter);
}

// The block, while A is true; then back to the start, where A is computed.
void ScriptBody::CompileLoop(const ScriptLine& line, std::size_t start, std::optional<ScriptVariable> counter)
{
    // The jump taken when the condition fails is stored as the first break, since both lead behind
    // the loop. Inner loops add and remove their own entry, so this one is the last again after
    // Compile.
    m_loops.push_back({{m_code.JumpAhead(Opcode::JumpIfZero)}, {}});
    Compile(line.block);
    const Loop loop = std::move(m_loops.back());
    m_loops.pop_back();

    // `continue` lands before the counter goes up; behind that, it would repeat the same round for
    // ever.
    for (const std::size_t jump : loop.continues)
        m_code.Land(jump);
    if (counter)
        m_code.Add(Opcode::Increment, counter->index);
    m_code.JumpBack(start);
    // Landed after the jump back, so that they leave the loop.
    for (const std::size_t jump : loop.breaks)
        m_code.Land(jump);
}

void ScriptBody::Break(const ScriptLine& line, ScriptReader&)
{
    if (m_loops.empty())
        line.Fail("there is no loop to leave");
    // Belongs to the innermost loop. CompileLoop lands it when the end is known.
    m_loops.back().breaks.push_back(m_code.JumpAhead(Opcode::Jump));
}

void ScriptBody::Continue(const ScriptLine& line, ScriptReader&)
{
    if (m_loops.empty())
        line.Fail("there is no loop to continue");
    m_loops.back().continues.push_back(m_code.JumpAhead(Opcode::Jump));
}

void ScriptBody::Label(const ScriptLine& line, ScriptReader& reader)
{
    if (const std::string name = reader.TakeName(); !m_labels.emplace(name, m_code.Here()).second)
        line.Fail("label " + name + " stands here twice");
}

void ScriptBody::GoTo(const ScriptLine& line, ScriptReader& reader)
{
    // Keeps a pointer to the line for the message in Finish, so the lines must live until then.
    m_gotos.push_back({&line, reader.TakeName(), m_code.JumpAhead(Opcode::Jump)});
}

void ScriptBody::Return(const ScriptLine& line, ScriptReader& reader)
{
    if (!m_result)
        line.Fail("only functions return; a script that was called ends with Return()");
    if (reader.IsAtEnd())
    {
        EndFunction();
        return;
    }
    m_code.EmitAs(*m_result, reader.TakeExpression());
    // The operand is 1 for a text and 0 for a number.
    m_code.Add(Opcode::Return, *m_result == ValueType::Text);
}

void ScriptBody::EndFunction()
{
    // Gives an empty text or 0, for a bare `return` and for a function that runs past its last
    // line. There must be a result type, so it is not for the main code.
    const bool isText = *m_result == ValueType::Text;
    m_code.Emit(isText ? Text("") : Number(0));
    m_code.Add(Opcode::Return, isText);
}

void ScriptBody::End(const ScriptLine&, ScriptReader&)
{
    EndScript();
}

void ScriptBody::EndScript()
{
    m_code.AddLabel(); // the text before it counts as read
    m_code.Add(Opcode::End);
}

} // namespace sampledata
