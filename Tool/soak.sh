#!/usr/bin/env bash
# Random input under the sanitizers: every Sample/Play/Random*.txt with another seed, for so many minutes of the game,
# and the two Mischief*.txt, whose frames do far more, for a sixth of that.
#     bash Tool/soak.sh [SEED] [MINUTES]
. "$(dirname "$0")/setup.sh"

seed=${1:-$RANDOM} minutes=${2:-60}
build check Emberquill
build fast
bash Tool/game.sh || fail "the sample game could not be put together"
rm -rf build/soak
mkdir -p build/soak
for play in Sample/Play/{Random,Mischief}*.txt; do
  sed -E "s/random [0-9]+ [0-9]+/random $seed $((minutes * 3600))/
    s/(commands|forgeries) [0-9]+ [0-9]+/\1 $seed $((minutes * 600))/" "$play" >"build/soak/$(basename "$play")"
done
PLAY_SECONDS=$((minutes * 120)) bash Tool/plays.sh --checked build/soak/*.txt || fail "seed $seed found a fault"
grep -aHE '^ *[0-9]+  round ' build/plays/{Random,Mischief}*.checked/log.txt | tac | sort -u -t: -k1,1
