/*
 * Runs the six sign-ups one after another, body works first.
 */
#include "battle/work/Works.h"

void SignUpWorks()
{
    SignUpBodyWorks();
    SignUpFightWorks();
    SignUpShowWorks();
    SignUpObjectKinds();
    SignUpUnitKinds();
    SignUpMultiLock();
}
