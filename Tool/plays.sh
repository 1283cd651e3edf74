#!/usr/bin/env bash
# Plays recorded games without a screen, side by side: all of Sample/Play, or the files that are named. What
# each one tells, its pictures and its saves lie in build/plays/NAME/. A play that fails says why.
# With --card first, the graphics card then draws each of them again (or a program that plays the card), into
# build/plays/NAME.card/, and the pictures have to look the same.
cd "$(dirname "$0")/.." || exit 1

play() {
  folder=build/plays/$(basename "$1" .txt)${2:+.$2}
  rm -rf "$folder"
  mkdir -p "$folder"
  timeout 300 build/game/Emberquill --play "$1" "$folder" $2 >"$folder/log.txt" 2>&1 && return
  code=$?
  echo "$1 ended with code $code ($folder/log.txt)" >&2
  grep FAILED "$folder/log.txt" >&2 || tail -n 5 "$folder/log.txt" >&2
  return 1
}

play_both() {
  play "$1" && play "$1" card || return 1
  result=0
  for picture in build/plays/"$(basename "$1" .txt)"/*.png; do
    [ -f "$picture" ] || continue
    build/fast/bin/scenes --compare "$picture" "${picture%/*}.card/${picture##*/}" || result=1
  done
  return $result
}
export -f play play_both

how=play
if [ "${1:-}" = --card ]; then
  how=play_both
  shift
fi
[ $# -gt 0 ] || set -- Sample/Play/*.txt
printf '%s\0' "$@" | xargs -0 -P "$(nproc)" -I{} bash -c "$how "'"$1"' play {}
