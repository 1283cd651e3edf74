#!/usr/bin/env bash
# Formats all C++ sources by .clang-format. With --check it changes nothing and names the files that differ.
cd "$(dirname "$0")/.." || exit 1
how=-i
[ "${1:-}" != --check ] || how="--dry-run --Werror"
find Source Tool Tests Bench \( -name '*.h' -o -name '*.cpp' \) -print0 | xargs -0 -n 40 -P "$(nproc)" clang-format-14 $how
