#include "app/WriteSettings.h"

#include <cstring>

int main(int argc, char** argv)
{
    if (argc == 2 && std::strcmp(argv[1], "-b") == 0)
        WriteSettings();
    return 0;
}
