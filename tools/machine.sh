# What ./play, ./test and ./serve need of the machine, and how they build. Sourced, not run.

# A window, sound, and a software renderer for machines without a GPU.
WINDOW_PACKAGES=(libgl1 libgl1-mesa-dri libglx-mesa0 libxi6 libxcursor1 libxrandr2 libxfixes3 libxext6 libxss1 libxtst6 libasound2)
# The virtual screen of the tests, and real clicks and keys on it.
SCREEN_PACKAGES=(xvfb xauth xdotool)
# The test of the local network makes network namespaces of its own.
NETWORK_PACKAGES=(iproute2 util-linux)
# Other people's KCP, Snappy, WebSocket and MessagePack, which the long tests talk to.
PEER_PACKAGES=(golang-go golang-github-xtaci-kcp-dev golang-github-golang-snappy-dev python3-websockets python3-msgpack)
# A library of the long tests that makes the machine look busy.
COMPILER_PACKAGES=(gcc libc6-dev)
# The Windows program in the long tests.
WINE_PACKAGES=(wine wine64)

need_dotnet() {
  export DOTNET_CLI_TELEMETRY_OPTOUT=1 DOTNET_NOLOGO=1
  command -v dotnet >/dev/null && return
  echo "Hexmarch needs the .NET 10 SDK: install it and start again." >&2
  exit 1
}

# Installs the Debian packages that are missing; without the right to do so it says which.
need_packages() {
  command -v dpkg-query >/dev/null || return 0
  local missing=() name
  for name in "$@"; do
    dpkg-query -W -f='${Status}' "$name" 2>/dev/null | grep -q 'install ok installed' ||
      dpkg-query -W -f='${Status}' "${name}t64" 2>/dev/null | grep -q 'install ok installed' ||
      missing+=("$name")
  done
  [ ${#missing[@]} -gt 0 ] || return 0
  if [ "$(id -u)" != 0 ]; then
    echo "Please install these packages first: sudo apt-get install ${missing[*]}" >&2
    exit 1
  fi
  echo "installing ${missing[*]}"
  { apt-get update && DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends "${missing[@]}"; } >/tmp/hexmarch-apt.log 2>&1 || {
    tail -5 /tmp/hexmarch-apt.log >&2
    echo "could not install ${missing[*]}" >&2
    exit 1
  }
}

# Builds one project, or everything, and names each project once it is built. Shows the errors, or the warnings of a build
# that worked.
build() {
  local log code project arrow
  log=$(mktemp)
  printf 'building:'
  dotnet build "$@" -v minimal -nologo 2>&1 | tee "$log" | while read -r project arrow _; do
    if [ "$arrow" = '->' ]; then printf ' %s' "$project"; fi
  done
  code=${PIPESTATUS[0]}
  echo
  if [ $code != 0 ]; then
    grep -E 'error|Error' "$log" | sort -u | head -40
    echo "the build failed" >&2
  else
    grep -E '\): warning ' "$log" | sort -u
    # A touched file is compiled again, so the next full build sees the warning too, and fails.
    sed -nE 's/^(.+)\([0-9,]+\): warning .*/\1/p' "$log" | sort -u | xargs -rd '\n' touch -c
  fi
  rm -f "$log"
  return $code
}

# Who tries something out can tidy up later: a needless using is no error.
build_to_try() { build "$@" -p:TreatWarningsAsErrors=false; }
