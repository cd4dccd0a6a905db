#!/bin/bash
# setup-viridu.sh ROOT WORKER: installs the default speech engine, which runs NVIDIA's Parakeet TDT 110M (CC BY 4.0).
source "$(dirname "$0")/speech-setup.sh"
root=$1 worker=$2
list=${BRILLHAVEN_SPEECH_MODEL_LIST:-$speech/parakeet-110m.list}
model=$root/models/speech/FermionResearch__Viridu-2/model_viridu2_c4c_int6
marker=$root/models/ready-0.2.4

begin_setup "$root"
rm -f "$marker"
mkdir -p "$root/hf-cache"
install_runtime "$root/venv"
fetch_model "$list" "$model" model.fermion
echo '{"encoder": "model.fermion", "decoder": "decoder.int8.onnx", "joiner": "joiner.int8.onnx", "tokens": "tokens.txt"}' \
    >"$model/config.json"
awk '{ printf "%s\"%s\": \"%s\"", (NR > 1 ? ", " : "{"), $2, $1 } END { print "}" }' "$list" >"$model/packed_manifest.json"

FERMION_CACHE_DIR=$root/models "$root/venv/bin/python" "$worker" </dev/null || fail "The model does not load."
sync -f "$model" # the marker must not outlast the files in a power cut
touch "$marker"
echo "Viridu 2 is installed."
