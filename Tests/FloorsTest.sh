#!/usr/bin/env bash
# The floor check names what breaks the order of the house, and only that.
set -eu
house=$(mktemp -d)
trap 'rm -rf "$house"' EXIT
mkdir -p "$house"/Tool "$house"/Source/{base,host,ui/text,attic,scene,menu}
cp "$(dirname "$0")/../Tool/floors.sh" "$house/Tool/"
printf 'base\nhost\nui\nscene menu\n' > "$house/Source/floors.txt"

echo '#include "base/Text.h"
#include <SDL.h>' > "$house/Source/host/Window.cpp"
echo '#include "host/Window.h"
#include "ui/Object.h"' > "$house/Source/ui/text/Line.cpp"
echo '#include "scene/Message.h"' > "$house/Source/menu/Backlog.h"
bash "$house/Tool/floors.sh" || { echo "a sound house is refused"; exit 1; }

echo '#include "menu/Backlog.h"' > "$house/Source/scene/Message.h"
if found=$(bash "$house/Tool/floors.sh") || [ "${found%%:*}" != "menu and scene" ]; then
  echo "two rooms that include each other are not named: $found"; exit 1
fi
echo 'cycle: scene menu: they have to' >> "$house/Source/floors.txt"
bash "$house/Tool/floors.sh" || { echo "a declared cycle is refused"; exit 1; }

echo '#include <vector>
#include "ui/Object.h"' > "$house/Source/base/Text.h"
echo '#include <SDL.h>' > "$house/Source/ui/Object.h"
echo '#include "Object.h"' > "$house/Source/ui/Plane.h"
echo > "$house/Source/attic/Box.h"
expected='Source/attic/Box.h
Source/base/Text.h:2
Source/ui/Object.h:1
Source/ui/Plane.h:1'
if found=$(bash "$house/Tool/floors.sh"); then
  echo "a crooked house passes"; exit 1
fi
named=$(echo "$found" | sed -E 's/: .*//')
[ "$named" = "$expected" ] || { echo "expected:"; echo "$expected"; echo "found:"; echo "$found"; exit 1; }
