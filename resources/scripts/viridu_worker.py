"""Transcribes WAV files for Brillhaven, one JSON line in and one out. It is parakeet_worker.py too, which is copied alone."""
import array
import ctypes as C
import json
import os
import select
import sys
import threading
import wave
from pathlib import Path

LONGEST_PIECE = 30  # seconds; time and memory grow faster than the length
PAUSE = 0.2  # seconds


class Config(C.Structure):  # the head of SherpaOnnxOfflineRecognizerConfig in 1.13.8; zero means default
    _fields_ = [("rate_and_dim", C.c_int32 * 2), ("encoder", C.c_char_p), ("decoder", C.c_char_p),
                ("joiner", C.c_char_p), ("other_models", C.c_byte * 72), ("tokens", C.c_char_p),
                ("threads", C.c_int32), ("debug", C.c_int32), ("provider", C.c_char_p),
                ("model_type", C.c_char_p), ("rest", C.c_byte * 4096)]


class Recogniser:
    def __init__(self, files):
        self.library = C.CDLL(str(Path(sys.executable).parent.parent / "lib/libsherpa-onnx-c-api.so"))
        config = Config(threads=min(4, len(os.sched_getaffinity(0))), model_type=b"nemo_transducer",
                        **{part: os.fsencode(path) for part, path in files.items()})
        self.handle = self.call("CreateOfflineRecognizer", C.byref(config))
        if not self.handle:
            raise RuntimeError("The speech model is incomplete. Install it again.")

    def call(self, name, *arguments):
        function = self.library["SherpaOnnx" + name]
        function.restype = C.c_void_p
        return C.c_void_p(function(*arguments))

    def hear(self, samples, rate):
        stream = self.call("CreateOfflineStream", self.handle)
        self.call("AcceptWaveformOffline", stream, rate, (C.c_float * len(samples)).from_buffer(samples), len(samples))
        self.call("DecodeOfflineStream", self.handle, stream)
        result = self.call("GetOfflineStreamResult", stream)
        text = C.cast(result, C.POINTER(C.c_char_p))[0].decode(errors="replace")
        self.call("DestroyOfflineRecognizerResult", result)
        self.call("DestroyOfflineStream", stream)
        return text.strip()


def parakeet_folder():
    if os.environ.get("PARAKEET_MODEL_PATH"):
        return Path(os.environ["PARAKEET_MODEL_PATH"])
    name = os.environ["PARAKEET_MODEL"].removeprefix("nemo-")
    for cache in Path(os.environ["HF_HOME"]), Path(sys.executable).parents[2] / "hf-cache":
        for encoder in cache.glob(f"hub/models--*--{name}-onnx/snapshots/*/encoder.int8.onnx"):
            return encoder.parent
    raise RuntimeError("Parakeet model missing. Download it in Settings → Type.")


def model_files():
    if Path(__file__).name == "parakeet_worker.py":
        folder = parakeet_folder()
        return {part: folder / f"{part}.int8.onnx" for part in ("encoder", "decoder", "joiner")} | {
            "tokens": folder / "tokens.txt"}
    folder = Path(os.environ["FERMION_CACHE_DIR"], "speech/FermionResearch__Viridu-2/model_viridu2_c4c_int6")
    return {part: folder / name for part, name in json.loads((folder / "config.json").read_text()).items()}


def read(path):
    with wave.open(path) as file:
        if file.getsampwidth() != 2:
            raise ValueError("The recording is not 16-bit PCM.")
        return array.array("h", file.readframes(file.getnframes()))[::file.getnchannels()], file.getframerate()


def pieces(pcm, rate):
    """Cuts at the quietest moment of each piece's last third."""
    longest, pause = LONGEST_PIECE * rate, int(PAUSE * rate)
    while len(pcm) > longest:
        starts = range(longest * 2 // 3, longest - pause, pause // 2)
        cut = min(starts, key=lambda at: sum(map(abs, pcm[at:at + pause]))) + pause // 2
        yield pcm[:cut]
        pcm = pcm[cut:]
    yield pcm


def transcribe(recogniser, path):
    pcm, rate = read(path)
    # A very short sound would abort the process.
    heard = (recogniser.hear(array.array("f", (sample / 32768 for sample in piece)), rate)
             for piece in pieces(pcm, rate) if len(piece) >= rate // 10 and any(piece))
    return " ".join(filter(None, heard))


def end_when_nobody_listens(replies):
    """Also in the middle of a long recording, and when Brillhaven was killed."""
    hang_up = select.poll()
    hang_up.register(replies, 0)
    hang_up.poll()
    os._exit(1)


def main():
    replies = os.fdopen(os.dup(1), "w")
    os.dup2(2, 1)  # nothing a library prints may reach the replies
    threading.Thread(target=end_when_nobody_listens, args=(os.dup(replies.fileno()),), daemon=True).start()

    def reply(**fields):
        print(json.dumps(fields), file=replies, flush=True)

    try:
        recogniser = Recogniser(model_files())
    except Exception as error:
        reply(ok=False, error=str(error))
        return 1
    reply(ok=True, event="ready")
    for line in sys.stdin.buffer:
        try:
            reply(ok=True, text=transcribe(recogniser, json.loads(line)["path"]))
        except Exception as error:
            reply(ok=False, error=str(error) or "The recording cannot be read.")


sys.exit(main())
