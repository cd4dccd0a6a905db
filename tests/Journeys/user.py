"""What a user does: with the pointer, the keys, the voice and the ears."""
import array
import contextlib
import os
import subprocess
import sys
import time
from pathlib import Path

import controls
from waiting import until

TONE_MODEL = Path(__file__).resolve().parents[1] / "Voice/Engines/tone_model.py"
TALK_KEY, TYPE_KEY = 134, 108  # Right Super and Right Alt. Given their names, xdotool presses the left ones too.

ISLAND_EDGE = 0


def xdotool(*arguments):
    hands = os.environ.get("HANDS", os.environ["DISPLAY"])
    subprocess.run(["xdotool", *map(str, arguments)], env=os.environ | {"DISPLAY": hands}, check=True)


def sees(name):
    return any(controls.shown(name.__eq__))


def see(name):
    until(f"“{name}” on the screen", lambda: sees(name))


def fields_in_use():
    return [each for each in controls.shown() if each.has_focus and "text" in each.role]


def can_write():
    """A window has its own field in use before the keys reach it."""
    return any(controls.is_in_active_window(field) for field in fields_in_use())


def written():
    """What stands in the field that has the keys."""
    fields = fields_in_use()
    return (controls.get_text(fields[0].accessible, 0, -1, None) or b"").decode() if fields else ""


def click(*names, so_that):
    """Clicks the control with one of these names, once it stands still beneath the pointer. On a busy machine a control
    that moves may only seem to, so a click that has long had no effect is made again."""
    place, clicked_at = None, None

    def has_worked():
        nonlocal place, clicked_at
        if clicked_at and so_that():
            return True
        if clicked_at and time.monotonic() < clicked_at + 15:
            return False
        before = place
        place = next(((each.x, each.y) for each in controls.shown(names.__contains__) if each.is_enabled), None)
        if place and place == before:
            xdotool("click", 1)
            place, clicked_at = None, time.monotonic()
        elif place:
            xdotool("mousemove", *place)

    until(f"a click on “{names[0]}” to have its effect", has_worked, pause=0.2)


def write(text):
    xdotool("type", "--", text)
    xdotool("key", "Return")


def turn_to(name):
    """With the Tab key alone. Gives the names of the groups that are heard on the way into that control."""
    def reached():
        focused = [each for each in controls.shown() if each.has_focus]
        return focused[-1] if focused else None  # a list that holds it counts as focused too

    while not (present := reached()) or present.name != name:
        xdotool("key", "Tab")
        until("the keys to move on",
              lambda: (now := reached()) and (not present or now.accessible != present.accessible))
    return controls.around(present)


def hear(text):
    until(f"“{text}” to be announced",
          lambda: any(text in each.name for each in controls.shown() if each.role == "notification"))


def write_while(sentence, *events):
    """Types it slowly, and lets one thing after the other happen meanwhile."""
    typist = subprocess.Popen(["xdotool", "type", "--delay", "120", "--", sentence])
    for event in events:
        event()
        time.sleep(len(sentence) * 0.12 / (len(events) + 1))
    assert typist.wait() == 0


def open_island(program):
    xdotool("mousemove", 756, ISLAND_EDGE)
    until("the island to open", lambda: program.get("performance")["expanded"])


def ask(program, question):
    open_island(program)
    click("Open message field", "Message…", so_that=can_write)
    write(question)


def leave_island(program):
    click("Collapse", so_that=lambda: not program.get("performance")["expanded"])
    xdotool("mousemove", 1200, 600)


def speak(program, key, phrase):
    """Holds the key for the phrase, whose words the pitch model must know."""
    sound = program.scratch / f"{phrase}.wav"
    if not sound.exists():  # A word said twice is heard once, even if a busy machine drops some of it.
        words = [word for word in ["-", *phrase.split(), "-"] for _ in range(2)]
        subprocess.run([sys.executable, TONE_MODEL, "say", sound, *words], check=True)
    starts = program.log().count("[Audio] capture start")
    xdotool("keydown", key)
    program.await_line("[Audio] capture start", starts + 1)
    until("the microphone's first sound", lambda: "firstBufferMs" in program.get("performance")["captureStartup"])
    subprocess.run(["paplay", "--device=mouth", sound], check=True)
    xdotool("keyup", key)


@contextlib.contextmanager
def listening(program):
    """Gives a function that tells for how many seconds the speaker has sounded."""
    heard = program.scratch / "heard.raw"
    with heard.open("wb") as file:
        ear = subprocess.Popen(["parec", "--device=speaker.monitor", "--format=s16le", "--rate=8000", "--channels=1",
                                "--latency-msec=200"], stdout=file)

    def seconds():
        content = heard.read_bytes()
        tenths = (array.array("h", content[at:at + 1600]) for at in range(0, len(content) - 1600, 1600))
        return sum(max(tenth) > 500 for tenth in tenths) / 10

    try:
        until("the speaker's monitor", lambda: heard.stat().st_size)
        yield seconds
    finally:
        ear.terminate()
        ear.wait()
