# Taken in by ./run and ./test: installs what the build needs, and builds.

packages=(
    g++ cmake ninja-build ccache lld pkg-config
    binutils-mingw-w64-i686                             # windres, for the modules' resource scripts
    libpixman-1-dev libfreetype-dev libfontconfig-dev   # drawing and fonts
    libgraphicsmagick1-dev                              # raster file formats
    libjpeg-dev libpng-dev libtiff-dev
    zlib1g-dev libdeflate-dev
    libmupdf-dev libmujs-dev libopenjp2-7-dev libjbig2dec0-dev ghostscript  # drawings in PDF and PostScript
    libcdr-dev libwpg-dev librevenge-dev                # those of CorelDRAW and WordPerfect
    libpolyclipping-dev                                 # Clipper, for solids and for formats that know no clips
    fonts-liberation fonts-dejavu-core
    wamerican                                           # the words of the spelling dictionary
    libhyphen-dev hyphen-en-us                          # where words may be broken
)
# Arial Narrow's letters: Debian 12 has them among the Liberation fonts, later releases in a package of their own.
grep -qs bookworm /etc/os-release || packages+=(fonts-liberation-sans-narrow)
test_packages=(
    libgtest-dev libgmock-dev libbenchmark-dev
    graphicsmagick libtiff-tools netpbm                 # other programs that tests compare with
    hp2xx libwpg-tools librsvg2-bin                     # readers of the drawings that are written
    libjpeg-turbo-progs gifsicle
    qpdf poppler-utils poppler-data fonts-ipafont-gothic fonts-dejavu-extra
    libhunspell-dev hunspell-en-us codespell            # what the speller is measured against
    libcairo2-dev                                       # and what drawing is
)

# install_packages PACKAGE...: those that are missing. On systems with other packages the user has done it.
install_packages() {
    local missing=() sudo='' log installed
    command -v dpkg-query >/dev/null || return 0
    installed=$(dpkg-query -W -f '/${Package}=${db:Status-Status}/' "$@" 2>/dev/null) || true
    for package in "$@"; do
        [[ $installed == *"/$package=installed/"* ]] || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    [ "$(id -u)" -eq 0 ] || sudo=sudo
    if ! command -v apt-get >/dev/null || ! command -v ${sudo:-true} >/dev/null; then
        echo "Please install these Debian packages, or what they hold: ${missing[*]}" >&2
        return 1
    fi
    echo "Installing Debian packages: ${missing[*]}" >&2
    log=$(mktemp)
    {
        $sudo apt-get update -qq &&
            $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}"
    } 2>&1 | tee "$log" | show_progress || { tail -n 20 "$log" >&2; return 1; }
    rm "$log"
}

# Shows on a terminal the last line of what comes in.
show_progress() {
    local line
    while IFS= read -r line; do
        if [ -t 2 ]; then printf '\r\033[K%.79s' "$line" >&2; fi
    done
    if [ -t 2 ]; then printf '\r\033[K' >&2; fi
}

# build FOLDER CMAKE-OPTION...: the $targets, or all. What the compiler says is shown only when the build fails.
build() {
    local folder=$1 log=$1/build.log
    shift
    mkdir -p "$folder"
    if [ ! -f "$folder/build.ninja" ]; then
        echo "Building in $folder; the first time takes some minutes." >&2
        cmake -S . -B "$folder" -G Ninja "$@" >"$log" 2>&1 || { cat "$log" >&2; return 1; }
    fi
    ninja -C "$folder" ${ORVANE_JOBS:+-j "$ORVANE_JOBS"} ${targets:-} 2>&1 | tee "$log" | show_progress || {
        grep -v '^\[' "$log" | head -n 200 >&2
        return 1
    }
}
