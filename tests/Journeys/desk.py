#!/usr/bin/env -S python3 -B
"""Keeps a desktop with the program open, for somebody who uses it and plays its language model himself:

    tests/Journeys/desk.py FOLDER open [DESKTOP]    until "close"; one of those in desktops.py, or a plain one
    tests/Journeys/desk.py FOLDER sh COMMAND        in there; its output (end with "&" what stays open)
    tests/Journeys/desk.py FOLDER ask QUESTION      types it into the chat; prints what the model is asked
    tests/Journeys/desk.py FOLDER call TOOL JSON [TOOL JSON…]   the model's answer: tools; prints what it is asked next
    tests/Journeys/desk.py FOLDER say TEXT          the model's answer: words, as "$(cat FILE)"
    tests/Journeys/desk.py FOLDER speak KEY TEXT    holds that key, "type" or "talk", and these words are heard
    tests/Journeys/desk.py FOLDER click NAME        a control of any program, as a screen reader names it
    tests/Journeys/desk.py FOLDER look              the chat's end, the controls in view, and what the model is asked
    tests/Journeys/desk.py FOLDER tools [NAME]      what the model may call, as it was told
    tests/Journeys/desk.py FOLDER restart           ends the program and starts it again
    tests/Journeys/desk.py FOLDER shot              a picture of the screen, in FOLDER/screen.png

FOLDER lies in the project, as build/desk does; it has the program's log, too."""
import json
import os
import queue
import socketserver
import subprocess
import sys
import time
from pathlib import Path
from socket import AF_UNIX, socket

PROJECT = Path(__file__).resolve().parents[2]
HEARING = """import json, os, sys
print(json.dumps({"ok": True, "event": "ready"}), flush=True)
for line in sys.stdin:
    print(json.dumps({"ok": True, "text": open(os.environ["HOME"] + "/heard").read()}), flush=True)
"""


def serve(folder, desktop):
    import controls
    import user
    import waiting
    from program import Program
    from servers import Brain

    waiting.LIMIT = 25

    class Played(Brain):
        """Its requests wait in `asked` until somebody answers."""
        asked = []

        def answer(self, request, body):
            if "messages" in body and "tools" in body:
                waiting_for = queue.Queue()
                self.asked.append((body, waiting_for))
                self.script.insert(0, waiting_for.get())
            return super().answer(request, body)

        def reply(self, tell):
            request = self.asked.pop(0)
            tell()
            request[1].put(self.script.pop())

    if desktop:
        from desktops import Desktop
        Desktop(desktop)
    program = Program(PROJECT / "build/src/Brillhaven")
    program.brain = brain = Played(program.brain.key)
    program.settings["brillhaven.llmLocalBaseURL"] = brain.url + "/v1"
    program.install_recognizer()
    python = program.data / "viridu-0.2.4/venv/bin/python"
    python.unlink()
    python.write_text(f"#!/bin/sh\nexec /usr/bin/python3 -c '{HEARING}'\n")
    python.chmod(0o755)
    program.scratch = folder
    controls.atspi.atspi_init()
    controls.atspi.atspi_set_timeout(2000, 2000)  # a program that is just starting doesn't answer
    program.start()

    def asked():
        if not brain.asked:
            return "The model is asked nothing."
        body = brain.asked[0][0]
        messages = body["messages"]
        last = max(at for at, each in enumerate(messages) if each["role"] in ("user", "assistant") and "tools" in body or not at)
        return "The model is asked:\n" + "\n".join(str(each["content"])[-4000:] for each in messages[last:])

    def look(seconds=6):
        """Once the model is asked, or nothing moves any more."""
        end = time.monotonic() + seconds
        while time.monotonic() < end and not brain.asked and program.get("status")["busy"]:
            time.sleep(0.1)
        time.sleep(0.3)
        status = program.get("status")
        lines = [f"{each['role']}: {each['text']}" for each in status["chat"][-3:]]
        island = [each.name for each in controls.shown() if each.name and each.role in ("button", "push button")]
        return "\n".join([*lines, f"Buttons in view: {island}"[:1500], f"busy: {status['busy']}", asked()])

    def run(command):
        with (folder / "output").open("w+") as output:
            shell = subprocess.Popen(["bash", "-c", command], cwd=program.home, stdin=subprocess.DEVNULL,
                                     stdout=output, stderr=output, env=os.environ)
            try:
                shell.wait(50)
            except subprocess.TimeoutExpired:
                return f"Still running: {shell.pid}"
            output.seek(0)
            return output.read()[-20000:]

    def ask(*words):
        user.ask(program, " ".join(words))
        time.sleep(0.5)
        return look()

    def call(*tools):
        calls = [(name, json.loads(each)) for name, each in zip(tools[::2], tools[1::2])]
        brain.reply(lambda: brain.will_call_all(*calls))
        time.sleep(0.5)
        return look()

    def say(*words):
        brain.reply(lambda: brain.will_say(" ".join(words)))
        time.sleep(0.5)
        return look()

    def speak(key, *words):
        (program.home / "heard").write_text(" ".join(words))
        user.speak(program, {"talk": user.TALK_KEY, "type": user.TYPE_KEY}[key], "what time is it")
        time.sleep(2)
        return look()

    def click(*words):
        name = " ".join(words)
        found = list(controls.shown(name.__eq__))
        if not found:
            return f"No “{name}” in view."
        user.xdotool("mousemove", found[0].x, found[0].y, "click", 1)
        time.sleep(1)
        return look()

    def tools(name=""):
        if not brain.asked:
            return "The model is asked nothing."
        offered = [each["function"] for each in brain.asked[0][0]["tools"]]
        return "\n".join(json.dumps(each) if name else f"{each['name']}: {each['description']}"
                         for each in offered if name in ("", each["name"]))

    def shot():
        return run(f"import -window root {folder}/screen.png && echo {folder}/screen.png")

    def restart():
        waiting.watchers.clear()
        program.process.terminate()
        program.process.wait()
        program.start()
        return look()

    commands = {"sh": lambda *words: run(" ".join(words)), "ask": ask, "call": call, "say": say, "speak": speak,
                "click": click, "look": look, "tools": tools, "shot": shot, "restart": restart,
                "close": lambda: "Closed."}

    class Handler(socketserver.StreamRequestHandler):
        def handle(self):
            name, *arguments = json.loads(self.rfile.readline())
            try:
                answer = commands[name](*arguments)
            except BaseException as fault:
                answer = f"{type(fault).__name__}: {fault}"
            self.wfile.write(answer.encode())
            if name == "close":
                os._exit(0)

    class Door(socketserver.ThreadingMixIn, socketserver.UnixStreamServer):
        pass

    with Door("door", Handler) as door:
        print("It is open.", flush=True)
        door.serve_forever()


def main():
    if len(sys.argv) < 3:
        sys.exit(__doc__)
    folder, command, *arguments = Path(sys.argv[1]).absolute(), *sys.argv[2:]
    folder.mkdir(parents=True, exist_ok=True)
    os.chdir(folder)  # a socket's path must be short
    if command == "inside":
        serve(folder, *arguments)
    elif command == "open":
        Path("door").unlink(missing_ok=True)
        with open("desk.log", "w") as log:
            desktop = [PROJECT / "scripts/shielded", "scripts/with-sound", "python3", "-B", Path(__file__).resolve(),
                       folder, "inside", *(arguments or [""])]  # ends with its parent, so that is a shell which stays
            desk = subprocess.Popen(["sh", "-c", '"$@"; exit', "sh", *desktop], stdin=subprocess.DEVNULL, stdout=log,
                                    stderr=log, start_new_session=True)
        while not Path("door").exists() and desk.poll() is None:
            time.sleep(0.2)
        print(Path("desk.log").read_text())
    else:
        with socket(AF_UNIX) as door:
            door.connect("door")
            door.sendall(json.dumps([command, *arguments]).encode() + b"\n")
            while piece := door.recv(65536):
                os.write(1, piece)
        print()


main()
