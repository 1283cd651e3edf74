/*
 * Keeps read flags and taken choices by script name in one map, between the file and the running
 * scripts. GiveTo hands a script its flags and TakeFrom fetches them back; Save writes what the
 * map holds, so flags not yet fetched are missing from the file. Choices go straight into the map.
 */
#include "game/save/ReadFlags.h"

#include "engine/platform/Trace.h"
#include "engine/platform/file/File.h"
#include "engine/script/Decode.h"
#include "game/save/ProgressFiles.h"
#include "state/GlobalState.h"
#include "state/UserFiles.h"

CReadFlags g_readFlags;
const GlobalState kState(g_readFlags);

namespace
{

constexpr int kVersion = 100;
constexpr int kMaxChoices = 16;

std::string GetPath()
{
    return g_userDataFolder + "Save\\Script.dat";
}

} // namespace

void CReadFlags::Load()
{
    // Set even when reading fails, or Save would go on refusing; the unread file is handed to
    // KeepUnreadFile before anything is written.
    m_bLoaded = true;
    m_scripts.clear();
    if (!Read())
        KeepUnreadFile(GetPath());
}

bool CReadFlags::Read()
{
    CFile file;
    if (!file.Open(GetPath()) || file.ReadInt() != kVersion)
        return false;
    // Filled apart from m_scripts, so a file that breaks off halfway leaves nothing half read.
    std::map<std::string, Script> scripts;
    for (std::uint32_t i = file.ReadCount(1); i > 0 && !file.HasFailed(); --i)
    {
        Script& script = scripts[file.GetString()];
        file.ReadCompressedVector(script.flags);
        for (std::uint32_t choice = file.ReadCount(8); choice > 0; --choice)
        {
            const std::int32_t label = file.ReadInt();
            script.choices[label] = file.ReadInt();
        }
    }
    if (file.HasFailed())
        return false;
    m_scripts = std::move(scripts);
    return true;
}

bool CReadFlags::Save() const
{
    if (!m_bLoaded)
        return false;
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    file.WriteInt(kVersion);
    file.WriteInt(static_cast<std::int32_t>(m_scripts.size()));
    for (const auto& [name, script] : m_scripts)
    {
        file.WriteString(name);
        file.WriteCompressed(script.flags.data(), static_cast<std::uint32_t>(script.flags.size()));
        file.WriteInt(static_cast<std::int32_t>(script.choices.size()));
        for (const auto& [label, choices] : script.choices)
        {
            file.WriteInt(label);
            file.WriteInt(choices);
        }
    }
    return !file.HasFailed() && WriteProgressFile(GetPath(), bytes);
}

void CReadFlags::TakeFrom(const CDecode& script)
{
    if (!script.m_strName.empty())
        m_scripts[script.m_strName].flags = script.GetReadFlags();
}

void CReadFlags::GiveTo(CDecode& script)
{
    std::vector<std::uint8_t>& flags = m_scripts[script.m_strName].flags;
    const std::size_t labels = script.GetReadFlags().size();
    // Flags go by label, so a list of another length no longer fits and starts again with zeros. A
    // script new to the map comes here too, with an empty list. Its choices are left alone.
    if (flags.size() != labels)
    {
        if (!flags.empty())
            TraceDetail("%s：既読フラグのサイズ不一致。クリアされました。", script.m_strName.c_str());
        flags.assign(labels, 0);
    }
    script.SetReadFlags(flags);
}

bool CReadFlags::IsChoiceTaken(const CDecode& script, int choice) const
{
    const auto found = m_scripts.find(script.m_strName);
    if (found == m_scripts.end() || choice < 0 || choice >= kMaxChoices)
        return false;
    const auto choices = found->second.choices.find(script.m_nCurrentLabel);
    // This groups as (bits >> choice) & 1. With bits 5, choices 0 and 2 are taken: 5 >> 2 & 1 is
    // 1, 5 >> 1 & 1 is 0.
    return choices != found->second.choices.end() && choices->second >> choice & 1;
}

void CReadFlags::SetChoiceTaken(const CDecode& script, int choice)
{
    // A new label starts at 0, and choice 3 then adds 8.
    if (choice >= 0 && choice < kMaxChoices)
        m_scripts[script.m_strName].choices[script.m_nCurrentLabel] |= 1 << choice;
}
