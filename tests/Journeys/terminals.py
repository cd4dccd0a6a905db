"""Real terminals, in which a program notes what is typed; and an editor."""
import json
import os
import re
import shutil
import signal
import subprocess
import threading
import time
import uuid
from datetime import datetime, timezone
from pathlib import Path

from waiting import until


def output(*command):
    return subprocess.run(list(map(str, command)), capture_output=True, text=True).stdout.strip()


class Terminal:
    def __init__(self, scratch, folder, program="/bin/cat", geometry="60x12+20-40"):
        self.input = scratch / f"typed-{uuid.uuid4()}"
        facts = self.input.with_suffix(".facts")
        start = 'stty -icanon; exec >"$1"; echo $$ $WINDOWID >"$2"; exec "$0"'
        self.xterm = subprocess.Popen(["xterm", "-geometry", geometry, "-e", "sh", "-c", start, program,
                                       self.input, facts], cwd=folder, stderr=subprocess.DEVNULL)
        self.pid, self.window = until("the terminal", lambda: facts.exists() and facts.read_text().split())
        until("its program", lambda: os.path.samefile(f"/proc/{self.pid}/exe", program))
        until("its window", lambda: "IsViewable" in output("xwininfo", "-id", self.window))

    def focus(self):
        until("the terminal to have the keys",
              lambda: output("xdotool", "windowactivate", self.window, "getwindowfocus") == self.window)

    def typed(self):
        return self.input.read_text(errors="replace")

    def close(self):
        if self.xterm.poll() is None:
            os.kill(int(self.pid), signal.SIGTERM)
            self.xterm.wait()


class Writer:
    """A letter, whose text other programs can read."""

    def __init__(self, scratch, executable, *drafts):
        self.text, facts = scratch / "letter", scratch / "letter.facts"
        self.text.touch()
        self.process = subprocess.Popen([executable, self.text, facts, *drafts], stderr=subprocess.DEVNULL)
        self.pid = self.process.pid
        self.window = until("the letter", lambda: facts.exists() and facts.read_text())

    focus = Terminal.focus

    def typed(self):
        return self.text.read_text()

    def close(self):
        self.process.kill()
        self.process.wait()


class Agent(Terminal):
    """Has the process and the files of a Claude Code that rests after one answer, and answers what it is given."""

    def __init__(self, scratch, home, folder, prompt):
        self.id, self.folder = str(uuid.uuid4()), folder
        program = home / ".local/share/claude/versions/2.1.358"
        transcripts = home / ".claude/projects" / re.sub("[^A-Za-z0-9]", "-", str(self.folder))
        for folder in (self.folder, program.parent, transcripts, home / ".claude/sessions"):
            folder.mkdir(parents=True, exist_ok=True)
        if not program.exists():
            shutil.copy("/bin/cat", program)
            subprocess.run(["git", "init", "-q", self.folder], check=True)
        super().__init__(scratch, self.folder, program)

        self.transcript = transcripts / f"{self.id}.jsonl"
        self.transcript.touch(0o600)
        self.converse(prompt, "It is noon.")
        self.listing = home / f".claude/sessions/{self.pid}.json"
        now = int(time.time() * 1000)
        ticks = Path(f"/proc/{self.pid}/stat").read_text().rpartition(")")[2].split()[19]
        self.listing.write_text(json.dumps({
            "pid": int(self.pid), "sessionId": self.id, "cwd": str(self.folder), "startedAt": now, "updatedAt": now,
            "procStart": ticks, "kind": "interactive", "status": "idle"}))
        self.prompts = []
        threading.Thread(target=self.take_prompts, daemon=True).start()

    def take_prompts(self):
        """Return ends a prompt. A paste comes between two marks."""
        while self.xterm.poll() is None:
            typed = re.sub("\x1b\\[200~(.*?)\x1b\\[201~", lambda paste: paste[1].replace("\n", "\v"), self.typed(),
                           flags=re.DOTALL)
            given = typed.split("\n")[:-1] if "\x1b[200~" not in typed else []  # else more of it is to come
            for prompt in given[len(self.prompts):]:
                prompt = prompt.replace("\v", "\n")
                self.converse(prompt, "Understood.")
                self.prompts.append(prompt)
            time.sleep(0.05)

    def converse(self, prompt, answer):
        lines = [{"type": "user", "message": {"role": "user", "content": prompt}},
                 {"type": "assistant", "message": {"role": "assistant", "content": [{"type": "text", "text": answer}]}},
                 {"type": "system", "subtype": "turn_duration", "durationMs": 6050}]
        now = datetime.now(timezone.utc).isoformat(timespec="milliseconds").replace("+00:00", "Z")
        with self.transcript.open("a") as file:
            for line in lines:
                print(json.dumps(line | {"cwd": str(self.folder), "sessionId": self.id, "uuid": str(uuid.uuid4()),
                                         "timestamp": now}), file=file)

    def close(self):
        super().close()
        self.listing.unlink(missing_ok=True)
