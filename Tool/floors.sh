#!/usr/bin/env bash
# Names every include that points to a higher floor of Source/floors.txt, rooms of one floor that include each other
# without being declared there, and every system or library header outside Source/host that belongs behind it.
cd "$(dirname "$0")/.." || exit 1
find Source -name '*.h' -o -name '*.cpp' | sort | xargs awk '
  function roomOf(path,    best, room) {
    best = ""
    for (room in level)
      if (index(path, room "/") == 1 && length(room) > length(best)) best = room
    return best
  }
  function floorOf(path) { return roomOf(path) == "" ? -1 : level[roomOf(path)] }
  BEGIN {
    while ((getline line < "Source/floors.txt") > 0) {
      if (line ~ /^(#|$)/) continue
      if (line ~ /^cycle:/) {
        if (split(line, field, ": ") < 3) { print "Source/floors.txt: a cycle needs its reason: " line; bad = 1 }
        n = split(field[2], rooms, " ")
        for (i = 1; i <= n; ++i) for (j = 1; j <= n; ++j) declared[rooms[i], rooms[j]] = 1
        continue
      }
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
    else if (theirs == mine && roomOf(here) != roomOf(part[2])) reaches[roomOf(here), roomOf(part[2])] = FILENAME ":" FNR
  }
  here !~ /^host\// && /^[ \t]*#[ \t]*include[ \t]*<(SDL|X11|epoxy|GL|iconv|Q[A-Z]|ft2build|fontconfig|curl|libav|libsw|sys\/|unistd|fcntl|spawn|dlfcn|pthread|windows)/ {
    print FILENAME ":" FNR ": only Source/host knows this header: " $0; bad = 1
  }
  END {
    # A cycle may lead through a third room.
    for (via in level) for (a in level) for (b in level)
      if ((a, via) in reaches && (via, b) in reaches && !((a, b) in reaches)) reaches[a, b] = reaches[a, via]
    for (a in level) for (b in level)
      if (a < b && (a, b) in reaches && (b, a) in reaches && !((a, b) in declared)) {
        print a " and " b ": include each other (" reaches[a, b] ", " reaches[b, a] ")"; bad = 1
      }
    exit bad
  }
'
