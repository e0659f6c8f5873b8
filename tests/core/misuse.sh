#!/bin/bash
# Tries every case of Misuse.cpp: the compiler must refuse it, in the expected words.
export LC_ALL=C
cd "$(dirname "$0")" || exit 1
try() {
    g++ -std=c++20 -Wall -Wextra -Werror -Wsuggest-override -fsyntax-only -I.. -I../../src "$@" Misuse.cpp 2>&1
}
check() {
    local errors
    errors=$(try "-D$1" | grep -F "error: ")
    grep -qF -- "$2" <<<"$errors" || { printf '%s: expected: %s\n%s\n' "$1" "$2" "$errors"; return 1; }
}
jobs=()
try >/dev/null || { echo "without a case it must compile"; exit 1; }
while read -r _ name _ words; do
    check "$name" "$words" & jobs+=($!)
done < <(grep '^#ifdef CASE_' Misuse.cpp)
failed=0
for job in "${jobs[@]}"; do wait "$job" || failed=1; done
exit $failed
