# What the set-ups of the speech engines share. BRILLHAVEN_SPEECH_MODEL_LIST names another model than their own.
set -euo pipefail
speech=$(dirname "$(realpath "${BASH_SOURCE[0]}")")/../speech

fail() {
    echo "$1" >&2
    exit 1
}

# begin_setup FOLDER: waits for an earlier run, and leaves no part of a download behind.
begin_setup() {
    for tool in /usr/bin/python3 curl bzip2; do
        command -v $tool >/dev/null || fail "The set-up needs ${tool##*/}. Install that package, then retry."
    done
    [[ -f $speech/libsherpa-onnx-c-api.so ]] || fail "This copy of Brillhaven has no speech runtime for this processor."
    mkdir -p "$1"
    exec 9>"$1/setup.lock"
    flock 9
    scratch=$1/download
    rm -rf "$scratch"
    mkdir "$scratch"
    trap end_setup EXIT
    trap 'exit 1' INT TERM
}

end_setup() {
    local status=$? free_kb
    free_kb=$(df --output=avail "$scratch" | tail -1)
    rm -rf "$scratch"
    ((status == 0 || free_kb > 1024)) || echo "The disk is full. Make room, then retry." >&2
}

# install_runtime FOLDER: the worker finds the libraries from its interpreter's path.
install_runtime() {
    mkdir -p "$1"/{bin,lib}
    ln -sf /usr/bin/python3 "$1/bin/python"
    for library in libonnxruntime.so libsherpa-onnx-c-api.so; do
        cp "$speech/$library" "$scratch"
        mv "$scratch/$library" "$1/lib"
    done
}

has_digest() { [[ -f $2 && $(sha256sum <"$2") == "$1  -" ]]; }

# fetch_model LIST FOLDER NAME-OF-THE-ENCODER: the list has lines of "sha256 file address". An address may be an archive.
fetch_model() {
    local digest name address file unpacked=
    mkdir -p "$2"
    while read -r digest name address; do
        file=$2/${name/encoder.int8.onnx/$3}
        has_digest "$digest" "$file" && continue
        if [[ $address != "$unpacked" ]]; then
            echo "Downloading $address"
            curl -fsSL --retry 3 --speed-limit 1000 --speed-time 60 -o "$scratch/file" "$address" ||
                fail "The download did not come to its end."
        fi
        if [[ $address == *.tar.bz2 ]]; then
            [[ $address == "$unpacked" ]] || bzip2 -dc "$scratch/file" >"$scratch/archive.tar"
            unpacked=$address
            tar -xOf "$scratch/archive.tar" --wildcards --occurrence "*/$name" >"$scratch/file"
        fi
        has_digest "$digest" "$scratch/file" || fail "$name has the wrong checksum."
        mv "$scratch/file" "$file"
    done <"$1"
}
