#!/usr/bin/env bash
# The desktop ends the game too: with signals, also while a dialog is open, and by going away itself. Each time the
# game of build/game/ ends soon, and the next one starts.
cd "$(dirname "$0")/.." || exit 1

home=$(mktemp -d)
export HOME=$home XDG_CONFIG_HOME=$home XDG_RUNTIME_DIR=$home SDL_AUDIODRIVER=dummy
unset WAYLAND_DISPLAY QT_QPA_PLATFORM SDL_VIDEODRIVER
result=0
server='' game=''
trap 'kill -9 $game $server 2>/dev/null; rm -rf "$home"' EXIT

fail() { echo "FAILED: $*" >&2; result=1; }

start_server() {
  exec 3< <(exec Xvfb -displayfd 1 -screen 0 1280x800x24 -nolisten tcp 2>/dev/null)
  server=$!
  read -r number <&3 || { echo "the virtual display does not start (Xvfb)" >&2; exit 1; }
  export DISPLAY=:$number
}

# The game is on when it has shown that it runs alone, and then gets some seconds to open its window.
start_game() {
  rm -f "$home"/*.lock
  "$@" build/game/Emberquill >>"$home/log.txt" 2>&1 & game=$!
  for _ in $(seq 300); do
    compgen -G "$home/*.lock" >/dev/null && break
    sleep 0.1
  done
  sleep "${START_SECONDS:-2}"
  kill -0 "$game" 2>/dev/null || fail "the game does not start: $(tail -n 3 "$home/log.txt")"
}

ends_soon() {
  code=none
  for tenths in $(seq 150); do
    kill -0 "$game" 2>/dev/null || { wait "$game"; code=$?; return 0; }
    sleep 0.1
  done
  kill -9 "$game"
  wait "$game" 2>/dev/null
  return 1
}

settings() { find "$home" -name Config.dat; }

start_server
start_game env # a new player is asked something first
kill -TERM "$game"
ends_soon && [ "$code" = 0 ] || fail "SIGTERM while a dialog is open (code $code)"

QT_QPA_PLATFORM=offscreen build/game/Emberquill -b >>"$home/log.txt" 2>&1
fastest=150
for signal in TERM INT HUP; do
  start_game env --default-signal=HUP # whoever runs this test may ignore it
  settings | xargs -r -d '\n' rm
  kill "-$signal" "$game"
  ends_soon && [ "$code" = 0 ] && [ -n "$(settings)" ] || fail "SIG$signal: code $code, settings: $(settings)"
  [ "$tenths" -gt "$fastest" ] || fastest=$tenths
done
[ "$fastest" -lt 20 ] || fail "a game that has ended in good order still waits: $fastest tenths of a second"

start_game nohup
kill -HUP "$game"
sleep 1
kill -0 "$game" 2>/dev/null || fail "nohup does not keep the game"
kill -TERM "$game"
sleep 0.03
kill -HUP "$game" 2>/dev/null
ends_soon && [ "$code" = 0 ] || fail "SIGTERM after nohup, and a SIGHUP while it saves: code $code"

start_game env
kill -TERM "$game"
sleep 0.01
kill -TERM "$game"
ends_soon && [ "$code" = 143 ] || fail "a second signal does not end the game at once: code $code"

cat >"$home/camp.txt" <<'EOF'
+0 veteran
+10 start Outing 1
+0 until menu = 12
+60 click 330 280
+2 until menu = 4
+0 save 1
+0 level 0 12
+10 tell level 0
+9999 picture end
EOF
stdbuf -oL build/game/Emberquill --watch "$home/camp.txt" "$home/watched" >"$home/camp.log" 2>&1 & game=$!
for _ in $(seq 300); do
  grep -q 'level 0 = 12' "$home/camp.log" && break
  sleep 0.1
done
kill -TERM "$game"
ends_soon && [ -n "$(find "$home/watched" -name Save099.dat)" ] ||
  fail "SIGTERM in a camp: what was done there is not saved (code $code): $(tail -n 3 "$home/camp.log")"

START_SECONDS=6 start_game env # while it loads, the display belongs to another thread, which can keep nothing
settings | xargs -r -d '\n' rm
kill "$server"
ends_soon && [ -n "$(settings)" ] || fail "the display goes away: the game goes on, or has not kept its settings"
start_server
start_game env
kill -TERM "$game"
ends_soon || fail "the next game does not end"
exit $result
