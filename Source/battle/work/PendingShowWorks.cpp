#include "Works.h"

void SignUpShowWorks() {}
