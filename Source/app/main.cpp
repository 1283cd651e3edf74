#include "host/Dialogs.h"

int main()
{
    host::MessageBox("設定ファイルの読み込みに失敗しました。");
    return 0;
}
