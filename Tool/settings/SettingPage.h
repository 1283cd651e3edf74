#pragma once

#include "engine/platform/window/Dialog.h"
#include "settings/DialogCheckBox.h"
#include "settings/DialogComboBox.h"
#include "state/Settings.h"

#include <array>
#include <vector>

// A drop-down list whose items stand for values of one setting.
class CSettingList : public CDialogComboBox
{
public:
    void AddChoice(const std::string& text, std::int32_t value);

    // -1 when no item has this value.
    int FindValue(std::int32_t value) const;
    // The chosen item's value, or `otherwise`.
    std::int32_t GetValue(std::int32_t otherwise) const;

private:
    std::vector<std::int32_t> m_values;
};

// The tab "設定": what has to be settled before the game starts.
class CSettingPage : public CDialog
{
public:
    bool Create(const CDialogObject& tabs);

    // Once, after Create().
    void Load(const Settings& settings);
    // Changes what the page shows; every other setting stays.
    void Save(Settings& settings) const;

private:
    void OnInitDialog() override;
    void AddRefreshRates();
    void AddWindowSizes();

    CDialogCheckBox m_drawModes[2];
    CDialogCheckBox m_windowModes[3];
    CDialogCheckBox m_switches[6];
    CSettingList m_lists[6];
};
