"""A speech model in Parakeet's format that hears one word for each pitch.

tone_model.py make FOLDER         writes the model and FOLDER/model.list
tone_model.py say FILE WORD...    writes a WAV of those words ("-" is a pause; no word twice in a row)
"""
import hashlib
import math
import sys
import tarfile
import wave
from pathlib import Path

import numpy as np

WORDS = "open close the settings session what time is it hello world stop".split()
BANDS = [50 + 6 * index for index in range(len(WORDS))]  # among 128 mel bands
BLANK = len(WORDS)


def make(folder):
    import onnx
    from onnx import TensorProto as T, helper as h, numpy_helper

    def save(name, inputs, outputs, nodes, constants, **facts):
        def ports(each): return [h.make_tensor_value_info(*port) for port in each]
        graph = h.make_graph(nodes, name, ports(inputs), ports(outputs),
                             [numpy_helper.from_array(value, key) for key, value in constants.items()])
        model = h.make_model(graph, opset_imports=[h.make_opsetid("", 13)])
        h.set_model_props(model, {key: str(value) for key, value in facts.items()})
        onnx.save(model, folder / f"{name}.int8.onnx")

    node, width = h.make_node, BLANK + 3  # the words, blank, and the durations 0 and 1
    weights, bias = np.zeros((width, 128, 8), "f"), np.zeros(width, "f")
    for word, band in enumerate(BANDS):
        weights[word, band - 2:band + 3] = 1 / 8
    bias[BLANK], bias[-1] = 0.6, 1
    folder.mkdir(parents=True, exist_ok=True)
    save("encoder", [("mel", T.FLOAT, [1, 128, "t"]), ("n", T.INT64, [1])],
         [("out", T.FLOAT, [1, width, "u"]), ("m", T.INT64, [1])],
         [node("Softmax", ["mel"], ["share"], axis=1), node("Conv", ["share", "w", "b"], ["out"], strides=[8]),
          node("Div", ["n", "eight"], ["m"])], dict(w=weights, b=bias, eight=np.array(8)),
         vocab_size=BLANK, subsampling_factor=8, normalize_type="", pred_rnn_layers=1, pred_hidden=1, feat_dim=128, url="tdt")
    state = [1, 1, 1]
    save("decoder", [("last", T.INT32, [1, 1]), ("n", T.INT32, [1]), ("a", T.FLOAT, state), ("b", T.FLOAT, state)],
         [("out", T.FLOAT, [1, 1, width]), ("n2", T.INT32, [1]), ("a2", T.FLOAT, state), ("b2", T.FLOAT, state)],
         [node("Gather", ["no_repeat", "last"], ["out"])] + [node("Identity", [x], [x + "2"]) for x in "nab"],
         dict(no_repeat=-np.diag(np.arange(width) < BLANK).astype("f")))
    save("joiner", [("heard", T.FLOAT, [1, width, 1]), ("said", T.FLOAT, [1, 1, width])], [("out", T.FLOAT, [1, 1, width])],
         [node("Transpose", ["heard"], ["row"], perm=[0, 2, 1]), node("Add", ["row", "said"], ["out"])], {})
    (folder / "tokens.txt").write_text("".join(f"▁{w} {i}\n" for i, w in enumerate(WORDS)) + f"<blk> {BLANK}\n")
    files = sorted([*folder.glob("*.onnx"), folder / "tokens.txt"])
    archive = folder.resolve() / "model.tar.bz2"
    with tarfile.open(archive, "w:bz2") as packed:
        for file in files: packed.add(file, f"tones/{file.name}")
    (folder / "model.list").write_text(
        "".join(f"{hashlib.sha256(f.read_bytes()).hexdigest()} {f.name} {archive.as_uri()}\n" for f in files))


def say(path, words):
    time = np.arange(4800) / 16000
    def pitch(word): return 1000 * math.exp(0.06875 * ((BANDS[WORDS.index(word)] + 1) * 44.5 / 129 - 15))
    sound = [np.pad(0 * time if w == "-" else 8000 * np.sin(2 * np.pi * pitch(w) * time), 800) for w in words]
    with wave.open(path, "w") as file:
        file.setparams((1, 2, 16000, 0, "NONE", ""))
        file.writeframes(np.concatenate(sound).astype("<i2").tobytes())


if sys.argv[1] == "make":
    make(Path(sys.argv[2]))
else:
    say(sys.argv[2], sys.argv[3:])
