#pragma once

#include "engine/platform/window/Dialog.h"

#include <string>
#include <string_view>

// Asks for the name and the mail address of the online ranking, and stores them as the ranking user. The address alone
// means a login. Input that is refused leaves no user, and the dialog open.
class CRankingRegisterDialog final : public CModalDialog
{
public:
    enum Control
    {
        Name = 5360,
        Address = 5174,
    };

    void Run();

    struct CheckedName
    {
        std::string name;    // as it is stored
        std::string refusal; // empty when it may be used
    };
    static CheckedName CheckName(std::string_view typed);

private:
    void OnInitDialog() override;
    void OnCommand(int id) override;

    // Answers why it could not; empty when all is well.
    std::string StoreUser();
};

void ForgetRankingUser();
