#!/usr/bin/env bash
# other-release.sh trixie: does what a newcomer does on that release of Debian, which is to clone the project as it is
# committed, to ./run and to ./test. A small system is made for it and removed at the end; only the compiler's cache
# stays, in ~/.cache/orvane. Where no such system can be made, this says so and succeeds.
set -euo pipefail
cd "$(dirname "$0")/.."
release=$1
compiled=${XDG_CACHE_HOME:-$HOME/.cache}/orvane/$release

give_up() {
    echo "Not tried on Debian $release: $1" >&2
    exit 0
}
[ "$(id -u)" -eq 0 ] || give_up "only root can make a system for it."
command -v mmdebstrap >/dev/null || give_up "the package mmdebstrap is missing."

# run_apart PROGRAM ARGUMENT...: nobody else sees what it mounts, so nothing stays mounted. It ends with this script,
# however that ends.
run_apart() {
    setpriv --pdeathsig KILL unshare --mount --pid --fork --kill-child "$@" &
    wait $!
}
clean_up() {
    { kill -KILL $(jobs -p) && wait; } 2>/dev/null || true
    # What was ended may still write for a moment.
    for _ in {1..20}; do rm -rf --one-file-system "$folder" 2>/dev/null && return; sleep 0.5; done
    echo "This folder can't be removed: $folder" >&2
}
folder=$(mktemp -d /var/tmp/orvane-XXXXXX)
trap clean_up EXIT
trap 'exit 130' INT TERM HUP

echo "Making a system with Debian $release." >&2
system=$folder/system
run_apart mmdebstrap --quiet --variant=apt "$release" "$system" 2>"$folder/log" || give_up "$(head -n 1 "$folder/log")"
git clone --quiet --depth 1 "file://$PWD" "$system/root/orvane"
mkdir -p "$compiled" "$system/root/.cache/ccache"
run_apart bash -ec '
    mount -t proc proc "$1/proc"
    mount --bind "$2" "$1/root/.cache/ccache"
    exec chroot "$1" env -i --default-signal HOME=/root PATH=/usr/sbin:/usr/bin:/sbin:/bin LANG=C.UTF-8 \
        ${ORVANE_JOBS:+ORVANE_JOBS="$ORVANE_JOBS"} ${http_proxy:+http_proxy="$http_proxy"} \
        sh -c "cd /root/orvane && ./run && ./test"' - "$system" "$compiled"
