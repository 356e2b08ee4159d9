# Shared by ./play, ./test and .ci/run: installs what is missing, then builds.
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)
packages="g++ cmake ninja-build libsdl2-dev libpng-dev libfreetype-dev fonts-dejavu-core fonts-league-spartan flite1-dev libgtest-dev"

say() { printf '== %s\n' "$*" >&2; }
die() { say "$*"; exit 1; }

install_packages() {
    local missing=() name as_root=()
    for name in "$@"; do
        dpkg-query -W -f='${Status}' "$name" 2>/dev/null | grep -q 'ok installed' || missing+=("$name")
    done
    [ ${#missing[@]} -eq 0 ] && return
    say "Installing ${missing[*]}"
    command -v apt-get >/dev/null || die "These packages are missing, and there is no apt-get to install them: ${missing[*]}"
    if [ "$(id -u)" -ne 0 ]; then
        command -v sudo >/dev/null || die "Please install these packages as root, then try again: ${missing[*]}"
        as_root=(sudo)
    fi
    local log
    log=$(mktemp)
    { "${as_root[@]}" apt-get update && "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends "${missing[@]}"; } \
        >"$log" 2>&1 || { tail -n 20 "$log" >&2; die "The packages could not be installed: see above"; }
    rm -f "$log"
}

# A copied checkout brings the cache of the first one, which CMake refuses.
is_of_another_checkout() {
    [ -f "$1" ] && [ ! "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$1")" -ef "$root" ]
}

# Reads the build's steps, "[12/700] ...", and tells whoever watches how far it is.
show_progress() {
    local line
    while IFS= read -r line; do
        [ -t 2 ] && [[ $line =~ ^\[([0-9]+)/([0-9]+)\] ]] || continue
        printf '\r   %d %% done; only the first time takes some minutes ' $((100 * BASH_REMATCH[1] / BASH_REMATCH[2])) >&2
    done
    [ ! -t 2 ] || printf '\r\033[K' >&2
}

# build PRESET [TARGET...]
build() {
    local preset=$1 log=$root/build/$1.log fresh=
    shift
    install_packages $packages
    say "Building ($preset)"
    mkdir -p "$root/build"
    is_of_another_checkout "$root/build/$preset/CMakeCache.txt" && fresh=--fresh
    (
        set -o pipefail
        cd "$root"
        { cmake $fresh --preset "$preset" && cmake --build --preset "$preset" ${1:+--target "$@"}; } 2>&1 |
            tee "$log" | show_progress
    ) || {
        grep -E -A5 '[Ee]rror|FAILED' "$log" | head -n 60 >&2
        die "The build failed: the whole log is build/$preset.log"
    }
}
