#pragma once

#include "waza/file/WazaToolFile.h"

#include <functional>
#include <map>
#include <string>

// The names of one table of the master data.
struct TablePaths
{
    const char* entry;  // in the content archives
    const char* binary; // where it is saved
    const char* text;
    const char* header; // its identifiers, for the battle scripts; null without any
    const char* prefix;
};

// clang-format off
inline constexpr TablePaths kSeGroupPaths{
    "SeGroup.grp", "Dat\\SeGroup.grp", "Dat\\Txt\\SeGroup.grp.txt", "Script\\Battle\\SeGroup.h", "BSEGROUP_"};
inline constexpr TablePaths kBatVoicePaths{
    "BatVoice.grp", "Dat\\BatVoice.grp", "Dat\\Txt\\BatVoice.grp.txt", "Script\\Battle\\BatVoice.h", "BV_"};
inline constexpr TablePaths kMapGroupPaths{
    "MapGroup.grp", "Dat\\MapGroup.grp", "Dat\\Txt\\MapGroup.grp.txt", "Script\\Battle\\MapGroup.h", "MAP_"};
inline constexpr TablePaths kMekaGroupPaths{
    "MekaGroup.grp", "Dat\\MekaGroup.grp", "Dat\\Txt\\MekaGroup.grp.txt", "Script\\Battle\\MekaGroup.h", "MEKA_"};
inline constexpr TablePaths kWazaGroupPaths{
    "WazaGroup.grp", "Dat\\WazaGroup.grp", "Dat\\Txt\\WazaGroup.txt", "Script\\Battle\\WazaGroup.h", "GRP_"};
inline constexpr TablePaths kMotionFaceGroupPaths{
    "MotionFaceGroup.grp", "Dat\\MotionFaceGroup.grp", "Dat\\Txt\\MotionFaceGroup.grp.txt",
    "Script\\Battle\\MotionFaceGroup.h", "MOTIONFACEGROUP_"};
inline constexpr TablePaths kMotionDataPaths{
    "MotionData.grp", "Dat\\MotionData.grp", "Dat\\Txt\\MotionData.grp.txt", "Script\\Battle\\MotionData.h",
    "MOTIONDATA_"};
inline constexpr TablePaths kSpriteGroupPaths{
    "SpriteGroup.grp", "Dat\\SpriteGroup.grp", "Dat\\Txt\\SpriteGroup.grp.txt", "Script\\Battle\\SpriteGroup.h", "SP3_"};
inline constexpr TablePaths kTermPaths{
    "Term.grp", "Dat\\Term.grp", "Dat\\Txt\\Term.grp.txt", "Script\\Battle\\Term.h", "TERMGROUP_"};
inline constexpr TablePaths kPartnerCpuListPaths{
    "MekaPartnerCpuList.dat", "Dat\\MekaPartnerCpuList.dat", "Dat\\Txt\\MekaPartnerCpuList.dat.txt", nullptr, nullptr};
inline constexpr TablePaths kProgramAnveltPaths{
    "ProgramAnvelt.grp", "Dat\\ProgramAnvelt.grp", "ProgramAnvelt.grp.txt", nullptr, nullptr};
// clang-format on

inline constexpr const char* kTermItemPrefix = "TERM_";

// The developer flag: binary files are saved into the tool's own folder, and records without a save index are left
// out. The game never sets it.
inline bool g_toolPaths = false;

// The path of a binary file, with the developer prefix when the flag is set.
std::string GetSavePath(const std::string& path);

// Writes a file of master data under the very path given, and makes its folder. False when it could not be written.
bool SaveToolFile(const std::string& path, ToolForm form, const std::function<void(CWazaToolFile&)>& write);

// The same for a table, under its path for that form.
bool SaveTableFile(const TablePaths& paths, ToolForm form, const std::function<void(CWazaToolFile&)>& write);

// While one lives, SaveToolFile() leaves the disk alone and puts its files here, by path. Main thread.
class CapturedSaves
{
public:
    CapturedSaves();
    ~CapturedSaves();
    CapturedSaves(const CapturedSaves&) = delete;

    std::map<std::string, std::vector<std::uint8_t>> files;

private:
    CapturedSaves* m_outer;
};
