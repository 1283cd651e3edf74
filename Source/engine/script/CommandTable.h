#pragma once

#include "engine/script/CommandInfo.h"
#include "engine/script/Script.h"

#include <array>
#include <initializer_list>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>

// A free function that carries out a command. Its parameters say what the command takes:
//
//     int, bool, std::string    the next argument of the call
//     std::array<int, N>        the next N arguments
//     CScript&                  the calling script, in first place, for whoever needs it
//
// It gives an int, a bool or a std::string to the script, or nothing.
class CommandFunction
{
public:
    CommandFunction() = default;

    template <class Result, class... Parameters>
    CommandFunction(Result (*function)(Parameters...))
        : m_function(reinterpret_cast<Function>(function)), m_call(&Call<Result, Parameters...>),
          m_kinds((std::string() + ... + GetKind<std::decay_t<Parameters>>()))
    {
    }

    explicit operator bool() const { return m_function != nullptr; }

    ScriptValue operator()(CScript& script, const ScriptArgs& args) const { return m_call(m_function, script, args); }

    // A letter for each argument: N number, yes or no; T text. As CommandInfo has them.
    const std::string& GetKinds() const { return m_kinds; }

private:
    using Function = void (*)();

    template <class T>
    static std::string GetKind()
    {
        if constexpr (std::is_base_of_v<CScript, T>)
            return "";
        else if constexpr (std::is_same_v<T, std::string>)
            return "T";
        else if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, int>)
            return "N";
        else
            return std::string(std::tuple_size_v<T>, 'N');
    }

    template <class T>
    static decltype(auto) Fetch(CScript& script, const ScriptArgs& args, std::size_t& next)
    {
        if constexpr (std::is_base_of_v<CScript, T>)
        {
            return static_cast<T&>(script);
        }
        else if constexpr (std::is_same_v<T, std::string>)
        {
            return args.At(next++).GetString();
        }
        else if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, int>)
        {
            return static_cast<T>(args.At(next++).GetInt());
        }
        else
        {
            T values;
            for (int& value : values)
                value = args.At(next++).GetInt();
            return values;
        }
    }

    template <class T>
    using Fetched = decltype(Fetch<std::decay_t<T>>(std::declval<CScript&>(), std::declval<const ScriptArgs&>(),
                                                    std::declval<std::size_t&>()));

    template <class Result, class... Parameters>
    static ScriptValue Call(Function function, CScript& script, const ScriptArgs& args)
    {
        [[maybe_unused]] std::size_t next = 0;
        std::tuple<Fetched<Parameters>...> values{// braces: from left to right
                                                  Fetch<std::decay_t<Parameters>>(script, args, next)...};
        const auto call = reinterpret_cast<Result (*)(Parameters...)>(function);
        if constexpr (std::is_void_v<Result>)
        {
            std::apply(call, values);
            return 0;
        }
        else if constexpr (std::is_same_v<Result, std::string>)
        {
            return std::apply(call, values);
        }
        else
        {
            return static_cast<int>(std::apply(call, values));
        }
    }

    Function m_function = nullptr;
    ScriptValue (*m_call)(Function, CScript&, const ScriptArgs&) = nullptr;
    std::string m_kinds;
};

// Binds a command to its function. The look-ahead has a function of its own for the commands that need
// pictures, sounds or movies soon; its script is a CLookaheadScript&. Commands without one do nothing
// there and give 0.
struct ScriptCommand
{
    int id;
    CommandFunction run;
    CommandFunction preload = {};
    CommandInfo::Replay replay = CommandInfo::Acts; // AddCommands takes it from the list
};

// A family of commands signs up with one list, in a function that app/ calls at the start:
//
//     void AddMessageCommands()
//     {
//         AddCommands({
//             {95, Message, PreloadMessage},
//             {96, AddMessage, PreloadAddedMessage},
//             {97, ClearMessage},
//         });
//     }
//
// Names and arguments of all commands stand in CommandList.h; std::logic_error when a function takes
// others, when the id has no name there, or when it is bound already.
void AddCommands(std::initializer_list<ScriptCommand> family);

// Null for a command that nobody has signed up for.
const ScriptCommand* FindCommand(int id);
