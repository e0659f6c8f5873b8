#!/bin/bash
# Feeds the decoder with made-up bytes for some seconds: tests/records/fuzz.sh [SECONDS].
# It needs clang++, and a build for the records that it made.
set -euo pipefail
cd "$(dirname "$0")/../.."
made=build/release/made
out=build/fuzz
mkdir -p $out/seeds

flags=(-std=c++20 -O1 -g -fsanitize=address,undefined,fuzzer-no-link -fno-sanitize-recover=all
    -Wno-invalid-offsetof -Isrc -I$made "-DSCHEMA_FOLDER=\"$PWD/schema\"")
printf '%s\0' src/base/{Text,records/*}.cpp $made/schema/*.cpp tests/records/{Fuzz,Reference}.cpp |
    xargs -0 -P 4 -I{} sh -c 'clang++ "$@" -c {} -o '$out'/$(basename {} .cpp).o' _ "${flags[@]}"
clang++ -fsanitize=address,undefined,fuzzer $out/*.o -lprotobuf -o $out/fuzz
exec $out/fuzz -max_total_time="${1:-60}" -rss_limit_mb=4000 $out/seeds
