#!/usr/bin/env bash
# Fails on an include that runs upwards in the host. The folders stand in this order, the lowest first; below them
# all are the files that lie in Ground itself, and above them those beside Application. Tests may include all.
set -euo pipefail
cd "$(dirname "$0")/.."
folders='
    Ground/Blocks Ground/Tools Ground/Alerts Ground/Files Ground/Fonts Ground/Mathematics Ground/Streams
    Ground/Strings Ground/Preferences Ground/Undo Ground/Menus
    Document/Attributes Document/Objects Document/Links Document/Layers Document/Images Document/Views
    Document/Text Document/Documents
    Desk/Dialogs Desk/Palettes Desk/Paint Desk/Commands Desk/Input Desk/Frame
    Output/PostScript Output/Export Output/Report'

git grep -E '^#include "Platform/Host/' -- 'Platform/Host/*.h' 'Platform/Host/*.cpp' \
    ':!*Test.cpp' ':!*Benchmark.cpp' ':!*Fuzz.cpp' ':!*/Testing/*' |
    awk -F '[:"]' -v folders="$(echo $folders)" '
        function height(path) {
            split(path, part, "/")
            if (part[3] == "Ground" && part[4] ~ /\./) return 0
            return part[3] "/" part[4] in place ? place[part[3] "/" part[4]] : count + 1
        }
        BEGIN { count = split(folders, folder, " "); for (i = 1; i <= count; ++i) place[folder[i]] = i }
        height($3) > height($1) { print $1 " includes " $3 ", which stands above it"; found = 1 }
        END { exit found }'
