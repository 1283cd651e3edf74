#!/usr/bin/env bash
# Plays recorded games without a screen, side by side: all of Sample/Play, or the files that are named. What
# each one tells, its screenshots and its saves lie in build/plays/NAME/. A play that fails says why.
# With --gpu first, the GPU then draws each of them again (or a software renderer), into
# build/plays/NAME.gpu/, and the screenshots have to look the same.
# With --checked first, the program of the sanitizer build plays them, into build/plays/NAME.checked/.
cd "$(dirname "$0")/.." || exit 1

play() {
  folder=build/plays/$(basename "$1" .txt)${2:+.$2}
  rm -rf "$folder"
  mkdir -p "$folder"
  program=build/game/Emberquill option=$2
  [ "$2" != checked ] || program=build/game-checked/Emberquill option=
  timeout "${PLAY_SECONDS:-1200}" $program --play "$1" "$folder" $option >"$folder/log.txt" 2>&1 && return
  code=$?
  echo "$1 ended with code $code ($folder/log.txt)" >&2
  grep FAILED "$folder/log.txt" >&2 || tail -n 5 "$folder/log.txt" >&2
  return 1
}

play_both() {
  play "$1" && play "$1" gpu || return 1
  result=0
  for picture in build/plays/"$(basename "$1" .txt)"/*.png; do
    [ -f "$picture" ] || continue
    build/fast/bin/scenes --compare "$picture" "${picture%/*}.gpu/${picture##*/}" || result=1
  done
  return $result
}

play_checked() { play "$1" checked; }
export -f play play_both play_checked

how=play
if [ "${1:-}" = --gpu ]; then
  how=play_both
  shift
elif [ "${1:-}" = --checked ]; then
  how=play_checked
  shift
  rm -rf build/game-checked
  cp -al build/game build/game-checked || exit 1
  cp --remove-destination build/check/bin/Emberquill build/game-checked/ || exit 1
fi
[ $# -gt 0 ] || set -- Sample/Play/*.txt
printf '%s\0' "$@" | xargs -0 -P "$(nproc)" -I{} bash -c "$how "'"$1"' play {}
