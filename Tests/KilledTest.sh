#!/usr/bin/env bash
# The game of build/game/ is killed, as by a crash or a lost power line. The next one goes on where it was, and so does
# the one after that; what was read, won and protected is still so. A full disk does not end it, and つづきから leads
# to what that has refused.
cd "$(dirname "$0")/.." || exit 1

folder=$(mktemp -d)
result=0
game=''
trap '[ -z "$game" ] || kill -9 "$game" 2>/dev/null; rm -rf "$folder"' EXIT

fail() { echo "FAILED: $*" >&2; tail -n 3 "$folder/log.txt" >&2; result=1; }

# What stands on the standard input is played on, with the saves of the plays before. --play is fast, --measure has the
# game's own threads and pace.
start() {
  cat >"$folder/play.txt"
  build/game/Emberquill "$1" "$folder/play.txt" "$folder/player" >"$folder/log.txt" 2>&1 & game=$!
}

play() {
  start --play
  wait "$game" || fail "$1"
  game=''
}

# As soon as the condition holds.
kill_when() {
  until "$@"; do
    kill -0 "$game" 2>/dev/null || { fail "the game has ended before: $*"; break; }
  done
  kill -9 "$game" 2>/dev/null
  wait "$game" 2>/dev/null
  game=''
}

has_told() { sleep 0.05; grep -q "$1" "$folder/log.txt"; }
count_saves() { find "$folder/player" -name 'Save*.dat' | wc -l; }
has_saved() { [ "$(count_saves)" -gt "$saves" ]; }

goes_on() { # in the script, each time
  for time in first second; do
    play "つづきから after a kill, for the $time time: not in $1" <<EOF
+0 until wait = ChoiceButtons
+30 click 930 384
+2 until wait = ChoiceMenu
+0 expect script = $1
+0 until state = Play
EOF
  done
}

play "another story is saved" <<'EOF'
+0 start Gossip 1
+0 until wait = Message
+60 save 3
EOF

# Once with everything settled, once in the middle of it, in a second playthrough.
start --play <<'EOF'
+0 until wait = ChoiceButtons
+30 tap Z
+0 until state = Confirming
+30 tap Left
+5 tap Z
+0 until script = Story.bin
+0 reading 3
+0 until wait = ChoiceMenu
+60 tell wait
+9999 picture end
EOF
kill_when has_told 'wait = ChoiceMenu'
goes_on Story.bin
play "what was read before a kill can be skipped" <<'EOF'
+0 set 534 1
+0 start Story 1
+0 until wait = Message
+0 press LeftControl
+0 until wait = ChoiceMenu
EOF
play "the other story is saved again" <<'EOF'
+0 start Gossip 1
+0 until wait = Message
+60 save 3
EOF
saves=$(count_saves)
start --measure <<'EOF'
+0 until wait = ChoiceButtons
+30 tap Z
+0 until state = Confirming
+30 tap Left
+5 tap Z
+0 until script = Story.bin
+0 reading 3
+0 until wait = ChoiceMenu
+9999 picture end
EOF
kill_when has_saved
goes_on Story.bin

start --play <<'EOF'
+0 start Gossip 1
+0 until wait = Message
+30 tap F5
+2 until state = Menu
+20 middleclick 600 80
+5 tell setting 0
+9999 picture end
EOF
kill_when has_told 'setting 0 = 1'
play "the protection of a slot is lost with a kill" <<'EOF'
+0 until wait = ChoiceButtons
+0 expect setting 0 = 1
EOF

start --play <<'EOF'
+0 draw 30
+0 veteran
+0 start Checker 1
+5 until menu = 15
+20 click 900 60
+2 until menu = 4
+60 click 80 262
+5 until battle = 7
+0 autopilot
+0 until battle = 0
+0 until wait = Stopped
+5 tell cleared 0
+9999 picture end
EOF
kill_when has_told 'cleared 0 = '
play "a stage that was won is lost with a kill" <<'EOF'
+0 until wait = ChoiceButtons
+0 expect cleared 0 = 1 of 1
EOF

# No file may grow, which is told once. The log is a pipe.
cat >"$folder/play.txt" <<'EOF'
+0 until wait = ChoiceButtons
+0 expect played systemse_fail.ogg = 1
+0 start Gossip 1
+0 until wait = Message
+30 tap F5
+2 until state = Menu
+20 middleclick 600 130
+5 expect setting 1 = 1
+0 expect played systemse_fail.ogg = 0
EOF
(ulimit -f 0; build/game/Emberquill --play "$folder/play.txt" "$folder/player" 2>&1; echo "code $?") |
  cat >"$folder/log.txt"
grep -q '^code 0' "$folder/log.txt" || fail "a full disk ends the game, or is told otherwise"

# The disk refuses what was won, and has room again when the player looks into another game.
ulimit -S -f 40
start --measure <<'EOF'
+0 draw 20
+0 start Waits 4
+0 until wait = Message
+60 level 0 12
+0 autosave
+20 tell level 0
+300 tap F6
+2 until menu = 2
+40 click 600 230
+12 click 560 370
+5 until script = Gossip.bin
+2 until wait = Message
+30 start Start 0
+2 until wait = ChoiceButtons
+60 click 930 384
+2 until wait = Message
+0 expect level 0 = 12
EOF
ulimit -S -f unlimited
until has_told 'level 0 = 12' || ! kill -0 "$game" 2>/dev/null; do :; done
prlimit --pid "$game" --fsize=unlimited
wait "$game" || fail "つづきから leads to before what a full disk has refused"
game=''
exit $result
