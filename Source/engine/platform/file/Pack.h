#pragma once

#include "engine/platform/thread/Thread.h"
#include "host/Files.h"

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>

// How an archive stores its entries.
enum class PackMethod : std::uint32_t
{
    Stored = 0, // as they are; can be read in place
    Slide = 1,  // LZSS
    Huffman = 2,
    Zlib = 3,
    ByName = 4,   // media that are packed already are stored, everything else is zlib
    InMemory = 5, // as they are; never read in place
};

// What ByName means for an entry: Stored or Zlib.
PackMethod GetMethodByName(const std::string& name);

// Where the bytes of an entry lie.
struct PACKENTRY
{
    std::string m_strPath; // the archive, or the loose file itself
    std::uint32_t m_nOffset = 0;
    std::uint32_t m_nSize = 0;       // as the game reads it
    std::uint32_t m_nPackedSize = 0; // as it is stored
    PackMethod m_nMethod = PackMethod::Stored;
    bool m_bFolder = false;                            // a loose file of a folder
    std::shared_ptr<const host::DiskFile> m_lpArchive; // open for as long as the entry; null for a loose file
};

// The game's content by name: entries of any number of archives and of folders that stand in for them.
//
// Names match without regard to the case of ASCII letters, and folders inside a folder share one name
// space. What was added first wins. An archive stays open, so that a running game goes on with the old one
// when another is put in its place. Entries are read through CFile::OpenFromPack, by many threads at the
// same time; filling and emptying is for the main thread, while nobody reads.
class CPack
{
public:
    // With `threadSafe`, look-ups may also run while the archive is being filled.
    explicit CPack(bool threadSafe = false);
    CPack(const CPack&) = delete;
    CPack& operator=(const CPack&) = delete;

    // Adds an archive or a folder; false, and nothing is added, when it is missing or damaged. An archive
    // or folder named after the program stands in for "Config.pac" and "Config".
    bool Open(const std::string& archive);
    bool OpenFolder(const std::string& folder);
    void Reset();

    bool Exists(const std::string& name) const { return FindEntry(name) != nullptr; }
    const PACKENTRY* FindEntry(const std::string& name) const; // null without one; valid until Reset()

    // The m_nSize bytes of an entry, decoded; null when it is damaged.
    std::unique_ptr<std::uint8_t[]> ReadEntry(const PACKENTRY& entry) const;

    // The file that holds an entry, for DiskFile::ReadShared; null when a loose file has gone.
    static std::shared_ptr<const host::DiskFile> OpenEntryFile(const PACKENTRY& entry);

    // The real file of an entry that came from a folder; empty for all others.
    std::string GetEntryPath(const std::string& name) const;

    // True also for entries without a file of their own.
    bool IsReadOnly(const std::string& name) const;

    // Name of the program without folder and extension.
    static std::string GetModuleBaseName();

private:
    bool AddArchive(const std::string& archive);
    bool AddFolder(const std::string& folder, std::set<std::string>& seen);

    std::unique_ptr<CCriticalSectionBase> m_lpLock;
    std::unordered_map<std::string, PACKENTRY> m_mapEntry; // by name in lower case
};

// The archives that the game definition lists, as one.
inline std::unique_ptr<CPack> g_contentPack;
