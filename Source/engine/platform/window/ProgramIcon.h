#pragma once

#include "host/Picture.h"

// The game's picture on the desktop: a quill whose tip glows. It is painted with the first call and stays.
host::PictureView GetProgramIcon();
