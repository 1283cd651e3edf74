#include "Works.h"

void SignUpBodyWorks() {}
