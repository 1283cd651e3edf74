/*
 * Checks that the documents folder lies below the home directory of the user database when HOME is
 * missing or empty, which the loop brings about in the test's own environment.
 */
#include "host/Paths.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <pwd.h>
#include <string>
#include <unistd.h>

TEST(Paths, ThePlayersFolderIsKnownWithoutTheEnvironment)
{
    const std::string home = std::getenv("HOME") ? std::getenv("HOME") : "";
    for (const bool isEmpty : {false, true})
    {
        isEmpty ? setenv("HOME", "", 1) : unsetenv("HOME");
        const std::string documents = host::ToDiskPath(host::GetDocumentsFolder());
        EXPECT_TRUE(documents.starts_with(std::string(getpwuid(getuid())->pw_dir) + "/")) << documents;
    }
    setenv("HOME", home.c_str(), 1);
}
