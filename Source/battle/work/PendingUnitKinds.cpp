/*
 * An empty SignUpUnitKinds; a program can link only one definition.
 */
#include "battle/work/Works.h"

void SignUpUnitKinds() {}
