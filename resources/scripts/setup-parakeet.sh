#!/bin/bash
# setup-parakeet.sh [v2|v3]: installs NVIDIA's Parakeet TDT 0.6B (CC BY 4.0, some 660 MB). v2 hears English, v3 25 languages.
source "$(dirname "$0")/speech-setup.sh"
version=${1:-v2}
[[ $version == v[23] ]] || fail "Usage: setup-parakeet.sh [v2|v3]"
engine=${XDG_DATA_HOME:-$HOME/.local/share}/Tarrowind
model=$engine/Models/parakeet/tdt-0.6b-$version-int8

begin_setup "$engine"
install_runtime "$engine/parakeet-venv"

# Any one of its files would make the model count as installed, so the folder gets its name last.
if [[ -d $model ]]; then
    rm -rf "$model.part"
    mv -T "$model" "$model.part"
fi
fetch_model "${BRILLHAVEN_SPEECH_MODEL_LIST:-$speech/parakeet-$version.list}" "$model.part" encoder.int8.onnx
PARAKEET_MODEL_PATH=$model.part "$engine/parakeet-venv/bin/python" "$(dirname "$0")/parakeet_worker.py" </dev/null ||
    fail "The model does not load."
mv -T "$model.part" "$model"
touch "$model" # the one that was installed last is used
echo "Parakeet $version is installed."
