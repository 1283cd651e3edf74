#include "Works.h"

void SignUpUnitKinds() {}
