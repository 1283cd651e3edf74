#include "app/WriteSettings.h"
#include "host/Dialogs.h"

#include <cstring>

int main(int argc, char** argv)
{
    if (argc == 2 && std::strcmp(argv[1], "-b") == 0)
        WriteSettings();
    else
        host::MessageBox("設定ファイルの読み込みに失敗しました。");
    return 0;
}
