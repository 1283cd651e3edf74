#!/usr/bin/env bash
# Starts Brightgate beside the sample game, without a screen and for a new player: it has the game write the first
# settings, and then waits in its dialog. Another game folder can be named.
cd "$(dirname "$0")/.." || exit 1
home=$(mktemp -d)
HOME=$home XDG_CONFIG_HOME=$home XDG_RUNTIME_DIR=$home QT_QPA_PLATFORM=offscreen "${1:-build/game}/Brightgate" &
tool=$!
trap 'kill $tool; rm -rf "$home"' EXIT
for _ in $(seq 60); do
  sleep 1
  kill -0 $tool || exit 1
  [ -z "$(find "$home" -name Config.dat)" ] || break
done
sleep 2
[ -n "$(find "$home" -name Config.dat)" ] && kill -0 $tool
