#!/usr/bin/env bash
# Plays recorded games without a screen, side by side: all of Sample/Play, or the files that are named. What
# each one tells, its pictures and its saves lie in build/plays/NAME/. A play that fails says why.
cd "$(dirname "$0")/.." || exit 1

play() {
  folder=build/plays/$(basename "$1" .txt)
  rm -rf "$folder"
  mkdir -p "$folder"
  timeout 120 build/game/Emberquill --play "$1" "$folder" >"$folder/log.txt" 2>&1 && return
  code=$?
  echo "$1 ended with code $code ($folder/log.txt)" >&2
  grep FAILED "$folder/log.txt" >&2 || tail -n 5 "$folder/log.txt" >&2
  return 1
}
export -f play

[ $# -gt 0 ] || set -- Sample/Play/*.txt
printf '%s\0' "$@" | xargs -0 -P "$(nproc)" -I{} bash -c 'play "$1"' play {}
