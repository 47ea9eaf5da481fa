# Taken in by ./run and ./test: installs what the build needs, and builds.

packages=(
    g++ cmake ninja-build ccache lld pkg-config clang-format
    binutils-mingw-w64-i686                             # windres, for the modules' resource scripts
    libcairo2-dev libfreetype-dev libfontconfig-dev     # drawing and fonts
    libgraphicsmagick1-dev graphicsmagick               # raster file formats
    libjpeg-dev libpng-dev libtiff-dev
    zlib1g-dev
    fonts-liberation fonts-dejavu-core
    libgtest-dev libgmock-dev libbenchmark-dev
    libtiff-tools netpbm                                # other programs that tests compare with
)

install_packages() {
    local missing=()
    for package in "${packages[@]}"; do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    if ! command -v apt-get >/dev/null; then
        echo "This isn't a Debian machine: please install what these packages hold: ${missing[*]}" >&2
        return 1
    fi
    echo "Installing Debian packages: ${missing[*]}" >&2
    local sudo=
    [ "$(id -u)" -eq 0 ] || sudo=sudo
    $sudo apt-get update -qq >&2
    $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >&2
}

# Shows on a terminal how far ninja is, from its "[done/all] ..." lines.
show_progress() {
    local count rest
    while read -r count rest; do
        if [[ -t 2 && $count == \[*/*\] ]]; then printf '\r%s ' "$count" >&2; fi
    done
    if [ -t 2 ]; then printf '\r\033[K' >&2; fi
}

# build FOLDER CMAKE-OPTION...: what the compiler says is shown only when the build fails.
build() {
    local folder=$1 log=$1/build.log
    shift
    mkdir -p "$folder"
    if [ ! -f "$folder/build.ninja" ]; then
        echo "Building in $folder; the first time takes some minutes." >&2
        cmake -S . -B "$folder" -G Ninja "$@" >"$log" 2>&1 || { cat "$log" >&2; return 1; }
    fi
    ninja -C "$folder" ${ORVANE_JOBS:+-j "$ORVANE_JOBS"} 2>&1 | tee "$log" | show_progress || {
        grep -v '^\[' "$log" | head -n 200 >&2
        return 1
    }
}
