#!/bin/bash
# setup-parakeet.sh [v2|v3]: installs the Parakeet speech engine, with the runtime of a program that was built here.
cd "$(dirname "$(realpath "$0")")/.." || exit
for setup in build{,-checked}/src/Brillhaven_Brillhaven.bundle/scripts/setup-parakeet.sh; do
    [[ -f $setup ]] && exec bash "$setup" "$@"
done
echo "Build Brillhaven first: make run" >&2
exit 1
