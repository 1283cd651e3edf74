#!/usr/bin/env bash
# How hard the sample's fights are: one against two of a kind, of her own level, with what she begins with.
#
#     bash Tool/balance.sh PILOT LEVEL [DIFFICULTY] [FIGHTS] [HEROINES] [FOES]
#     bash Tool/balance.sh mashing 9 2 3 "0 1 4"
#
# PILOT is a way of the order `autopilot` (docs/playing.md): beginner, mashing, careful or jumping. DIFFICULTY is 0 to 4, 2 is
# NORMAL. For each heroine and kind of enemy the table has the lost fights, the hit points lost in percent and how long
# a fight took. The last line also tells what a minute costs.
cd "$(dirname "$0")/.." || exit 1
pilot=${1:-mashing} level=${2:-9} difficulty=${3:-2} fights=${4:-3}
heroines=${5:-0 1 2 3 4 5 6} foes=${6:-0 1 2 3}
groups=(28 29 32 30 33 31 34) # of the heroines
folder=build/balance/$pilot-$level-$difficulty
rm -rf "$folder"
mkdir -p "$folder"

# Writes the play of one heroine against one kind of enemy.
write_play() {
  echo "+0 draw 1000
+5 veteran
+0 autopilot $pilot
+0 patience 3
+0 difficulty $difficulty
+0 flag 450 ${groups[$1]}
+0 flag 451 $2
+0 flag 452 $level"
  for seed in $(seq "$fights"); do
    echo "+0 level $1 $level
+0 seed $seed
+5 start Sparring 5
+0 until foes = 2
+0 tell hp leader
+0 until decided = 1
+0 tell hp leader
+0 until battle = none"
  done
}

for heroine in $heroines; do
  for foe in $foes; do
    write_play "$heroine" "$foe" >"$folder/$heroine-$foe.txt"
  done
done
printf '%s\0' "$folder"/*.txt |
  xargs -0 -P "${JOBS:-$(nproc)}" -I{} sh -c 'build/game/Emberquill --play {} {}.out >{}.log 2>&1'

grep -H 'hp leader = ' "$folder"/*.log | awk -v fights="$fights" '
  { split($1, path, "/"); split(path[4], name, /[-.]/); pair = name[1] " " name[2]; frame = $(NF - 4); hp = $NF }
  pair != last { last = pair; pairs[++count] = pair; n = 0 }
  ++n % 2 { full = hp; begun = frame; next }
  { lost[pair] += hp <= 0; pain[pair] += (full - (hp > 0 ? hp : 0)) * 100 / full; time[pair] += (frame - begun) / 60; ++done[pair] }
  END {
    print "heroine foe  fights lost  hp%  seconds"
    for (i = 1; i <= count; ++i) {
      pair = pairs[i]
      split(pair, name, " ")
      printf "%7s %3s %7d %4d %4d %8d\n", name[1], name[2], done[pair], lost[pair], pain[pair] / done[pair], time[pair] / done[pair]
      all += done[pair]; allLost += lost[pair]; allPain += pain[pair]; allTime += time[pair]
    }
    if (all) printf "    all     %7d %4d %4d %8d   %d%% a minute\n", all, allLost, allPain / all, allTime / all, allPain * 60 / allTime
  }'
