/*
 * An empty SignUpBodyWorks, linked in place of one that registers rows.
 */
#include "battle/work/Works.h"

void SignUpBodyWorks() {}
