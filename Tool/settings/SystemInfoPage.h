#pragma once

#include "engine/platform/window/Dialog.h"

#include <string>

// The tab "システム情報": the report that a player sends to the support, gathered once and on request.
class CSystemInfoPage : public CDialog
{
public:
    bool Create(const CDialogObject& tabs);

private:
    void OnInitDialog() override;
    void OnCommand(int id) override;
    void GatherReport();

    std::string m_report;
};
