#!/usr/bin/env bash
# fingerprints.sh MAIN_OBJECT LIST LIBRARIES...
# Writes one line for each step of the sample tool: the name of its function and a checksum of all the code that this
# function can reach. The linker knows what that is.
set -euo pipefail
main=$1 list=$2
shift 2
as /dev/null -o "$list.empty.o"
for step in $(nm -u "$main" | grep -o '_ZN10sampledata.*Sources.*Content.*'); do
  ld.lld -r --strip-debug -u "$step" "$list.empty.o" "$@" -o "$list.o"
  echo "$step $(cksum <"$list.o" | tr ' ' -)"
done >"$list"
rm -f "$list.o" "$list.empty.o"
