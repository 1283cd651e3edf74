/*
 * Turns expression trees of script lines into instructions for a register machine. Emit handles
 * literals itself and sends the rest to helpers, which call it again for operands; the value
 * arrives in register A. GetType tells beforehand what Emit would give, so both must settle names
 * in the same order: variables, then constants. BeginLine has to come before other work on a line,
 * since faults are reported at that line and it releases the variables the last line held. Finish
 * comes once, behind the last instruction, to place the late variables.
 */
#include "sampledata/script/ScriptCode.h"

#include "engine/script/CommandList.h"
#include "sampledata/Text.h"
#include "sampledata/script/FormerNames.h"

#include <algorithm>
#include <sstream>

namespace sampledata
{
namespace
{

const std::map<std::string_view, Opcode> kOperators = {
    {"+", Opcode::Add},          {"-", Opcode::Subtract},     {"*", Opcode::Multiply},        {"/", Opcode::Divide},
    {"%", Opcode::Remainder},    {"|", Opcode::BitOr},        {"&", Opcode::BitAnd},          {"^", Opcode::BitXor},
    {"<<", Opcode::ShiftLeft},   {">>", Opcode::ShiftRight},  {"==", Opcode::Equal},          {"!=", Opcode::NotEqual},
    {"<=", Opcode::LessOrEqual}, {"<", Opcode::Less},         {">=", Opcode::GreaterOrEqual}, {">", Opcode::Greater},
    {"or", Opcode::LogicalOr},   {"and", Opcode::LogicalAnd},
};

// Reads a command's parameter list, words with spaces between them. A leading $ makes a text
// parameter, a leading ? is dropped, and what follows = is the number for an argument that is left
// out, else 0: "?speed=5" gives the number parameter speed with 5.
std::vector<ScriptParameter> GetParameters(const CommandInfo& command)
{
    std::vector<ScriptParameter> parameters;
    std::istringstream words{std::string(command.parameters)};
    for (std::string word; words >> word;)
    {
        const bool isText = word.front() == '$';
        if (isText || word.front() == '?')
            word.erase(0, 1);
        const std::size_t end = word.find('=');
        const int value = end == std::string::npos ? 0 : std::stoi(word.substr(end + 1));
        const Expression::Kind kind = isText ? Expression::Text : Expression::Number;
        parameters.push_back({word.substr(0, end), {.kind = kind, .number = value}});
    }
    if (const auto* former = std::ranges::find(kFormerNames, command.id, &FormerNames::command);
        former != std::end(kFormerNames))
    {
        // Former names go to the parameters by position. When the list runs out, the failed read
        // leaves formerName empty, and ArrangeArguments looks up nonempty names only.
        std::istringstream names{std::string(former->parameters)};
        for (ScriptParameter& parameter : parameters)
            names >> parameter.formerName;
    }
    return parameters;
}

bool IsLiteral(const Expression& expression)
{
    return expression.kind == Expression::Number || expression.kind == Expression::Text;
}

} // namespace

// Works from the leaves up: constants give their values, then the operator is applied, so the tree
// of 2 * 3 + 1 gives 6, then 7. Texts cannot be joined here, and / and % end in Fail even between
// numbers.
Expression GetFixedValue(const ScriptNames& names, const ScriptLine& line, const Expression& expression)
{
    if (IsLiteral(expression))
        return expression;
    if (expression.kind == Expression::Name)
    {
        const auto found = names.constants.find(expression.text);
        if (found == names.constants.end())
            line.Fail("unknown name " + expression.text);
        return found->second;
    }

    std::vector<Expression> values;
    for (const Expression& operand : expression.operands)
        values.push_back(GetFixedValue(names, line, operand));
    const auto isNumber = [](const Expression& value) { return value.kind == Expression::Number; };
    const bool numbers = std::all_of(values.begin(), values.end(), isNumber);
    if (expression.kind == Expression::Unary && expression.text == "-" && numbers)
        return {.number = -values[0].number};
    if (expression.kind == Expression::Binary && numbers)
    {
        const int left = values[0].number;
        const int right = values[1].number;
        if (expression.text == "+" || expression.text == "-")
            return {.number = expression.text == "+" ? left + right : left - right};
        if (expression.text == "|" || expression.text == "*")
            return {.number = expression.text == "|" ? left | right : left * right};
    }
    line.Fail("a fixed value is a text, or numbers with + - * |");
}

// An id is the place in calledFunctions, so entries must keep their order. An unknown name is
// about to get the index that end() stands for: with two functions known, it is 2. The id is
// worked out before push_back, which may invalidate the iterator.
int ScriptProgram::GetFunctionId(const std::string& name)
{
    const auto found = std::find(calledFunctions.begin(), calledFunctions.end(), name);
    const auto id = static_cast<int>(found - calledFunctions.begin());
    if (found == calledFunctions.end())
        calledFunctions.push_back(name);
    return id;
}

// Keeps the address of the line, which must stay alive while faults may be reported there. What
// the last line held may be overwritten from here on.
void ScriptCode::BeginLine(const ScriptLine& line)
{
    m_line = &line;
    m_free.insert(m_free.end(), m_held.begin(), m_held.end());
    m_held.clear();
    Add(Opcode::Line, line.number);
}

void ScriptCode::SeeStory(const ScriptLine& line) const
{
    if (m_program.inspector)
        m_program.inspector->SeeStory(line);
}

void ScriptCode::BeginMarker(int number)
{
    // With m_own empty, Hold gives this marker late variables in place of those an earlier marker
    // may still be using.
    m_own.clear();
    Add(Opcode::Marker, number);
}

// Until now the instructions of late variables carry a position in m_late: with places {9, 10}, an
// operand of 1 becomes 10. A second call would translate them again, and a variable made
// afterwards would lie behind the late ones.
void ScriptCode::Finish()
{
    std::vector<std::uint32_t> places;
    for (const ValueType type : m_late)
        places.push_back(NewVariable(type).index);
    for (const std::size_t use : m_lateUses)
        m_function.instructions[use].operand = places[m_function.instructions[use].operand];
}

void ScriptCode::AddVariable(Opcode opcode, const ScriptVariable& variable)
{
    if (variable.isLate)
        m_lateUses.push_back(Here());
    Add(opcode, variable.index);
}

// Keeps the value in A until the next line begins.
ScriptVariable ScriptCode::Hold(ValueType type)
{
    const auto fits = [&](const ScriptVariable& variable) { return variable.type == type; };
    const auto free = std::find_if(m_free.begin(), m_free.end(), fits);
    const bool isNew = free == m_free.end();
    // The variable stays out of m_free until the next BeginLine, so two values held in one line do
    // not share a place.
    m_held.push_back(isNew ? NewVariable(type) : *free);
    if (!isNew)
        m_free.erase(free);
    // A reused variable that this marker has not had yet comes from earlier code, so a late one
    // stands in for it. If the first marker made variable 5 and the second finds it free, m_own
    // maps 5 to late variable 0, and later holds that draw 5 in this marker use the same one. A
    // new variable maps to itself.
    const auto [own, isFirst] = m_own.try_emplace(m_held.back().index, m_held.back());
    if (isFirst && !isNew)
    {
        own->second = {static_cast<std::uint32_t>(m_late.size()), type, true};
        m_late.push_back(type);
    }
    Assign(own->second);
    return own->second;
}

// The empty name reserves the place, since the index is the position in the list of names. Numbers
// and texts count separately: the first of each are 0 and 0 | kTextVariable.
ScriptVariable ScriptCode::NewVariable(ValueType type)
{
    std::vector<std::string>& names = type == ValueType::Text ? m_function.stringNames : m_function.numericNames;
    names.emplace_back();
    const auto index = static_cast<std::uint32_t>(names.size() - 1);
    return {type == ValueType::Text ? index | kTextVariable : index, type};
}

ScriptVariable ScriptCode::Declare(const std::string& name, ValueType type)
{
    if (const auto known = Find(name))
    {
        if (known->type != type)
            Fail(name + " is declared with the other type already");
        return *known;
    }
    const ScriptVariable variable = NewVariable(type);
    (type == ValueType::Text ? m_function.stringNames : m_function.numericNames).back() = name;
    return m_variables[name] = variable;
}

std::optional<ScriptVariable> ScriptCode::Find(const std::string& name) const
{
    for (const auto* table : {&m_variables, &m_program.names.globals})
    {
        if (const auto found = table->find(name); found != table->end())
            return found->second;
    }
    return {};
}

// Equal texts share one constant, whose number is its index in the list. A runtime_error from
// ToSjis becomes a fault of the current line.
std::uint32_t ScriptCode::GetTextNumber(const std::string& text)
{
    const auto [entry, isNew] = m_texts.emplace(text, static_cast<std::uint32_t>(m_function.constants.size()));
    if (isNew)
    {
        try
        {
            m_function.constants.push_back(ToSjis(text));
        }
        catch (const std::runtime_error& error)
        {
            Fail(error.what());
        }
    }
    return entry->second;
}

std::size_t ScriptCode::JumpAhead(Opcode opcode)
{
    Add(opcode);
    return Here() - 1;
}

// The operand is one less than the index of the instruction to go on with: to land on 12 it holds
// 11.
void ScriptCode::Land(std::size_t jump, std::size_t place)
{
    m_function.instructions[jump].operand = static_cast<std::uint32_t>(place) - 1;
}

// Values

ValueType ScriptCode::GetType(const Expression& expression) const
{
    // Emits nothing, so it can be asked before the code for an operand is chosen. The choice
    // between number and text instructions rests on it agreeing with Emit.
    switch (expression.kind)
    {
    case Expression::Text:
        return ValueType::Text;
    case Expression::Number:
    case Expression::Unary:
        return ValueType::Number;
    case Expression::Name:
        if (const auto variable = Find(expression.text))
            return variable->type;
        return GetType(GetFixedValue(m_program.names, *m_line, expression));
    case Expression::Binary:
        return expression.text == "+" && (GetType(expression.operands[0]) == ValueType::Text ||
                                          GetType(expression.operands[1]) == ValueType::Text)
                   ? ValueType::Text
                   : ValueType::Number;
    case Expression::Call:
        break;
    }
    if (expression.text == "number")
        return ValueType::Number;
    if (const auto found = m_program.names.functions.find(expression.text); found != m_program.names.functions.end())
        return found->second.result;
    const CommandInfo& command = GetCommand(expression.text);
    if (command.result == CommandInfo::None)
        Fail(expression.text + " gives no value");
    return command.result == CommandInfo::Text ? ValueType::Text : ValueType::Number;
}

// A text is passed on by number: A gets the index with kTextVariable in it, just as a literal puts
// the number of its constant there. A number has to be read, so A holds first the index and then
// the value.
void ScriptCode::Load(const ScriptVariable& variable)
{
    AddVariable(Opcode::SetA, variable);
    if (variable.type == ValueType::Number)
        Add(Opcode::LoadVariable);
}

ValueType ScriptCode::Emit(const Expression& expression)
{
    switch (expression.kind)
    {
    case Expression::Number:
        Add(Opcode::SetA, expression.number);
        return ValueType::Number;
    case Expression::Text:
        Add(Opcode::SetA, GetTextNumber(expression.text));
        return ValueType::Text;
    case Expression::Name:
        return EmitName(expression.text);
    case Expression::Binary:
        return EmitBinary(expression);
    case Expression::Call:
        EmitCall(expression);
        return GetType(expression);
    case Expression::Unary:
        break;
    }
    // -x is compiled as 0 - x; the empty first operand is the number 0.
    if (expression.text == "-")
        return EmitBinary({.kind = Expression::Binary, .text = "-", .operands = {{}, expression.operands[0]}});
    EmitAs(ValueType::Number, expression.operands[0]);
    Add(expression.text == "~" ? Opcode::BitNot : Opcode::LogicalNot);
    return ValueType::Number;
}

void ScriptCode::EmitAs(ValueType type, const Expression& expression)
{
    const ValueType given = Emit(expression);
    if (type == ValueType::Text && given == ValueType::Number)
        Add(Opcode::NumberToText);
    else if (type == ValueType::Number && given == ValueType::Text)
        Fail("a number is needed here, not a text; number(text) makes one");
}

ValueType ScriptCode::EmitName(const std::string& name)
{
    if (const auto variable = Find(name))
    {
        Load(*variable);
        return variable->type;
    }
    return Emit(GetFixedValue(m_program.names, *m_line, {.kind = Expression::Name, .text = name}));
}

// The left value into B, the right one into A.
void ScriptCode::EmitOperands(ValueType type, const Expression& left, const Expression& right)
{
    EmitAs(type, left);

    // A text in a work buffer lives until the right side needs the buffers itself.
    const bool leavesLeftAlone = type == ValueType::Number
                                     ? !right.HasCall()
                                     : (IsLiteral(right) || right.kind == Expression::Name) && GetType(right) == type;
    // For a number the stack is enough as long as the right side calls nothing. For a text even a
    // plain 3 on the right takes the other way, since it has to be converted, while a text literal
    // or text variable just sets A.
    if (leavesLeftAlone)
    {
        Add(Opcode::PushRegister, 0);
        EmitAs(type, right);
    }
    else
    {
        // The left value waits in a variable while the right side runs. Load overwrites A, so both
        // then go over the stack: for x - f() with 7 and 2, 2 is pushed, 7 is loaded and pushed, B
        // takes 7 and A takes 2.
        const ScriptVariable held = Hold(type);
        EmitAs(type, right);
        Add(Opcode::PushRegister, 0);
        Load(held);
        Add(Opcode::PushRegister, 0);
        Add(Opcode::PopRegister, 1);
        Add(Opcode::PopRegister, 0);
        return;
    }
    Add(Opcode::PopRegister, 1);
}

ValueType ScriptCode::EmitBinary(const Expression& expression)
{
    const Expression& left = expression.operands[0];
    const Expression& right = expression.operands[1];
    if ((expression.text == "and" || expression.text == "or") && right.HasCall())
    {
        EmitEither(expression);
        return ValueType::Number;
    }
    const bool canBeText = expression.text == "+" || expression.text == "==" || expression.text == "!=";
    // One text makes it a text operation: "Day " + 3 converts 3 and joins, 3 == "3" compares two
    // texts. With other operators a text fails in EmitAs.
    const bool isText = canBeText && (GetType(left) == ValueType::Text || GetType(right) == ValueType::Text);
    EmitOperands(isText ? ValueType::Text : ValueType::Number, left, right);
    Add(kOperators.at(expression.text), isText);
    return isText && expression.text == "+" ? ValueType::Text : ValueType::Number;
}

// `and`, `or`: the right side is only called when it decides.
void ScriptCode::EmitEither(const Expression& expression)
{
    EmitAs(ValueType::Number, expression.operands[0]);
    const std::size_t decided = JumpAhead(expression.text == "and" ? Opcode::JumpIfZero : Opcode::JumpIfNotZero);
    EmitAs(ValueType::Number, expression.operands[1]);
    // Both paths meet here with a number in A, and two negations turn it into 0 or 1: 5 becomes 0,
    // then 1. This relies on the jump leaving A as it was.
    Land(decided);
    Add(Opcode::LogicalNot);
    Add(Opcode::LogicalNot);
}

// Calls

const CommandInfo& ScriptCode::GetCommand(const std::string& name) const
{
    const auto alias = m_program.names.aliases.find(name);
    const std::string& wanted = alias == m_program.names.aliases.end() ? name : alias->second;
    for (const auto list : kCommandLists)
    {
        for (const CommandInfo& command : list)
        {
            if (command.name == wanted)
                return command;
        }
    }
    Fail("unknown command or function " + wanted);
}

// Prepares an argument for the inspector: with a constant WIDTH of 4, WIDTH + 1 becomes 5 and x +
// WIDTH becomes x + 4. What GetFixedValue would refuse is left as a tree, since it is no fault in
// an argument.
Expression ScriptCode::PutConstantsIn(Expression expression) const
{
    if (expression.kind == Expression::Name)
        return Find(expression.text) ? expression : GetFixedValue(m_program.names, *m_line, expression);
    for (Expression& operand : expression.operands)
        operand = PutConstantsIn(std::move(operand));
    const auto isNumber = [](const Expression& operand) { return operand.kind == Expression::Number; };
    const bool isSum = expression.kind == Expression::Binary || expression.kind == Expression::Unary;
    const bool isFixed = isSum && std::ranges::all_of(expression.operands, isNumber) &&
                         std::string_view("+-*|").find(expression.text) != std::string_view::npos;
    return isFixed ? GetFixedValue(m_program.names, *m_line, expression) : expression;
}

// The arguments in the order of the parameters; those left out have their own values.
std::vector<Expression> ScriptCode::ArrangeArguments(const Expression& call,
                                                     const std::vector<ScriptParameter>& parameters) const
{
    std::vector<Expression> arguments;
    for (const ScriptParameter& parameter : parameters)
        arguments.push_back(parameter.value);
    std::vector<bool> isGiven(parameters.size());
    for (std::size_t i = 0; i < call.operands.size(); ++i)
    {
        // The position counts named values too. With the parameters a, b = 2, c = 3, the call f(1,
        // c = 9) gives 1, 2, 9.
        std::size_t place = i;
        if (!call.names[i].empty())
        {
            const auto named = [&](const ScriptParameter& parameter) {
                return parameter.name == call.names[i] || parameter.formerName == call.names[i];
            };
            place = std::find_if(parameters.begin(), parameters.end(), named) - parameters.begin();
            if (place == parameters.size())
                Fail(call.text + " has no " + call.names[i]);
        }
        else if (place >= parameters.size())
        {
            Fail(call.text + " takes only " + std::to_string(parameters.size()) + " values");
        }
        arguments[place] = call.operands[i];
        isGiven[place] = true;
    }
    for (std::size_t i = 0; i < parameters.size(); ++i)
        if (parameters[i].isNeeded && !isGiven[i])
            Fail(call.text + " needs a value for " + parameters[i].name);
    return arguments;
}

// A script function hides a command of the same name, and number with one argument comes before
// both. The code has this order: held arguments, the label of a command, one push for each
// argument, the call.
void ScriptCode::EmitCall(const Expression& call)
{
    if (call.text == "number" && call.operands.size() == 1)
    {
        EmitAs(ValueType::Text, call.operands[0]);
        Add(Opcode::TextToNumber);
        return;
    }
    const auto found = m_program.names.functions.find(call.text);
    const bool isFunction = found != m_program.names.functions.end();
    const std::vector<ScriptParameter> parameters =
        isFunction ? found->second.parameters : GetParameters(GetCommand(call.text));
    const std::vector<Expression> arguments = ArrangeArguments(call, parameters);
    const auto typeOf = [&](std::size_t i) { return GetType(parameters[i].value); };
    for (std::size_t i = 0; i < arguments.size(); ++i)
    {
        if (typeOf(i) == ValueType::Number && GetType(arguments[i]) == ValueType::Text)
            Fail(call.text + " takes a number for " + parameters[i].name + ", not a text");
    }

    if (m_program.inspector)
    {
        ScriptCall seen{*m_line, m_program.script, m_program.function, nullptr, call.text, parameters, {}};
        if (isFunction)
            seen.function = &found->second;
        else
            seen.name = GetCommand(call.text).name;
        for (const Expression& argument : arguments)
            seen.arguments.push_back(PutConstantsIn(argument));
        m_program.inspector->SeeCall(seen);
    }

    // Arguments that call something come first, with all before them.
    const auto hasCall = [](const Expression& argument) { return argument.HasCall(); };
    // The loop below runs up to the last argument with a call, and not at all without one. In f(x,
    // g(), 3) it covers two: x and g() are worked out and held, 3 is emitted at its push. Holding
    // x as well keeps the order from left to right, in case g() changes x.
    const auto lastCall = std::find_if(arguments.rbegin(), arguments.rend(), hasCall);
    std::vector<ScriptVariable> held;
    for (std::size_t i = 0; i < static_cast<std::size_t>(arguments.rend() - lastCall); ++i)
    {
        EmitAs(typeOf(i), arguments[i]);
        held.push_back(Hold(typeOf(i)));
    }

    // A save is made at a command and finds it again by the label before it.
    if (!isFunction)
        AddLabel();
    // The pushes stand behind the label because a save keeps no stack: going on from there pushes
    // the arguments again.
    for (std::size_t i = 0; i < arguments.size(); ++i)
    {
        if (i < held.size())
            Load(held[i]);
        else
            EmitAs(typeOf(i), arguments[i]);
        Add(Opcode::PushArgument, typeOf(i) == ValueType::Text);
    }
    // Asking for the id also puts the function in the queue that CompileScript works through.
    const std::uint32_t id =
        isFunction ? m_program.GetFunctionId(call.text) | kScriptFunction : GetCommand(call.text).id;
    Add(Opcode::Call, MakeCall(id, static_cast<std::uint32_t>(arguments.size())));
}

} // namespace sampledata
