#include "Works.h"

void SignUpFightWorks() {}
