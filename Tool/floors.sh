#!/usr/bin/env bash
# Names every include that points to a higher floor of Source/floors.txt, and every system or library
# header outside Source/host that belongs behind it.
cd "$(dirname "$0")/.." || exit 1
find Source -name '*.h' -o -name '*.cpp' | sort | xargs awk '
  function floorOf(path,    n, best, room) {
    best = ""
    for (room in level)
      if (index(path, room "/") == 1 && length(room) > length(best)) best = room
    return best == "" ? -1 : level[best]
  }
  BEGIN {
    while ((getline line < "Source/floors.txt") > 0) {
      ++floors
      n = split(line, rooms, " ")
      for (i = 1; i <= n; ++i) level[rooms[i]] = floors
    }
  }
  FNR == 1 {
    here = substr(FILENAME, 8)
    mine = floorOf(here)
    if (mine < 0) { print FILENAME ": stands on no floor of Source/floors.txt"; bad = 1 }
  }
  /^[ \t]*#[ \t]*include[ \t]*"/ {
    split($0, part, "\"")
    theirs = floorOf(part[2])
    if (theirs < 0) { print FILENAME ":" FNR ": write the include from Source/: " part[2]; bad = 1 }
    else if (theirs > mine) { print FILENAME ":" FNR ": includes a higher floor: " part[2]; bad = 1 }
  }
  here !~ /^host\// && /^[ \t]*#[ \t]*include[ \t]*<(SDL|X11|epoxy|GL|iconv|Q[A-Z]|ft2build|fontconfig|curl|libav|libsw|sys\/|unistd|fcntl|spawn|dlfcn|pthread|windows)/ {
    print FILENAME ":" FNR ": only Source/host knows this header: " $0; bad = 1
  }
  END { exit bad }
'
