#!/bin/bash
# Refuses includes that point upward: a folder sees only those before it, and its own line.
cd "$(dirname "$0")/../../src" || exit 1
order=(
    "base"
    "core"
    "engine"
    "widget framework script"
    "common"
    "config character action combat buff ai scene levelscript effect net chat hud ui"
    "shell"
    "app"
)
below="schema"
failed=0
for line in "${order[@]}"; do
    below="$below $line"
    for folder in $line; do
        [ -d "$folder" ] || continue
        wrong=$(grep -rnE '^#include "[a-z]+/' "$folder" | grep -vE "#include \"(${below// /|})/")
        [ "$folder" = app ] && wrong=$(grep -v '"render/' <<<"$wrong")
        [ -z "$wrong" ] || { printf '%s\n' "$wrong"; failed=1; }
    done
done
# The picture is drawn from what the engine and the widgets hold.
! grep -rnE '^#include "[a-z]+/' render | grep -vE '#include "(base|core|engine|widget|render|schema)/' || failed=1
exit $failed
