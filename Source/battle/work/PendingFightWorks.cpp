/*
 * An empty SignUpFightWorks: SignUpWorks can call it and nothing is registered.
 */
#include "battle/work/Works.h"

void SignUpFightWorks() {}
