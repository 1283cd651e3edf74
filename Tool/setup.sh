# Sourced by ./play, ./check and ./bench: installs what is missing, gives `build PRESET [targets]`.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

fail() { echo "$0: $*" >&2; exit 1; }

packages="g++ cmake ninja-build ccache lld clang-format-14 pkg-config git
  libboost-dev zlib1g-dev libpng-dev libjpeg62-turbo-dev libogg-dev libvorbis-dev libsnappy-dev
  libsdl2-dev libx11-dev libxrandr-dev libepoxy-dev libgl1-mesa-dri libegl1 libglx-mesa0 qt6-base-dev libfreetype-dev libfontconfig-dev librsvg2-dev
  libavcodec-dev libavformat-dev libavutil-dev libswscale-dev libswresample-dev libcurl4-openssl-dev ca-certificates
  libgtest-dev libgmock-dev libbenchmark-dev fonts-ipafont-gothic fonts-ipafont-mincho fonts-vlgothic xvfb"

command -v dpkg-query >/dev/null || fail "this needs Debian 12 or a system made from it"
missing=""
for package in $packages; do
  [ "$(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || missing="$missing $package"
done
if [ -n "$missing" ]; then
  root=""
  if [ "$(id -u)" != 0 ]; then
    command -v sudo >/dev/null || fail "these packages are missing, and there is no sudo to install them:$missing"
    root=sudo
  fi
  echo "Installing:$missing"
  log=$(mktemp)
  { $root apt-get update -qq && $root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing; } \
    >"$log" 2>&1 || fail "the packages could not be installed: $(grep -m1 '^E:' "$log" || tail -n 1 "$log")"
  rm -f "$log"
fi

build() {
  local preset=$1; shift
  local log="build/$preset.log"
  mkdir -p build
  cmake --preset "$preset" >"$log" 2>&1 || { tail -n 30 "$log" >&2; fail "the build could not be prepared (build/$preset.log)"; }
  cmake --build --preset "$preset" ${*:+--target "$@"} >"$log" 2>&1 \
    || { grep -m 20 -E 'error|FAILED|undefined' "$log" >&2; fail "the build failed (build/$preset.log)"; }
}
