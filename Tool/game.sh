#!/usr/bin/env bash
# Puts build/game/ together from the optimised build: both programs beside the sample game's content.
cd "$(dirname "$0")/.." || exit 1
mkdir -p build/game
# A program that is running keeps its file.
cp -u --remove-destination build/fast/bin/Emberquill build/game/
[ ! -f build/fast/bin/Brightgate ] || cp -u --remove-destination build/fast/bin/Brightgate build/game/
build/fast/bin/sampledata Sample build/game
