"""The real program in a new home, with its servers; and what must hold when it has ended."""
import contextlib
import ctypes
import fcntl
import json
import os
import shutil
import subprocess
import sys
import tempfile
import urllib.request
from pathlib import Path

import controls
import user
import waiting
from servers import Brain, Telegram
from terminals import Agent, Terminal, Writer, output
from waiting import until

KEY = "sk-planted-0123456789abcdef"
BOT_TOKEN = "4711:planted-bot-token"
PHRASE = "what time is it"
PAIRED_USER = 7
PR_SET_CHILD_SUBREAPER = 36


def cbor(value):
    def head(kind, size): return bytes([kind << 5 | 25]) + size.to_bytes(2, "big")
    if isinstance(value, dict):
        return head(5, len(value)) + b"".join(cbor(key) + cbor(each) for key, each in value.items())
    return bytes([0xf4 + value]) if isinstance(value, bool) else head(3, len(value.encode())) + value.encode()


def read(path):
    """Empty for what has gone meanwhile."""
    try:
        return Path(path).read_bytes()
    except OSError:
        return b""


def processes():
    """The command line of each, by its id."""
    lines = {int(name): read(f"/proc/{name}/cmdline") for name in os.listdir("/proc") if name.isdigit()}
    return {pid: line.replace(b"\0", b" ").decode(errors="replace") for pid, line in lines.items() if line}


def parent_of(pid):
    return int((read(f"/proc/{pid}/stat").rpartition(b")")[2].split() or [0, 0])[1])


class Program:
    """`with Program(path) as program:` fails at its end if the program leaves something behind."""

    def __init__(self, executable):
        assert os.environ.get("SHIELDED"), "This types and clicks: run it by scripts/shielded."
        # Where /tmp is shared, as in a container, so are the ports: one after the other.
        fcntl.flock(os.open("/tmp", os.O_RDONLY), fcntl.LOCK_EX)
        self.executable = Path(executable).resolve()
        self.build = self.executable.parents[1]
        self.scratch = Path(tempfile.mkdtemp())
        self.home, self.temporary = Path.home(), Path(tempfile.mkdtemp())
        self.temporary.chmod(0o1777)
        self.data = self.home / ".local/share/Brillhaven"
        self.brain, self.telegram = Brain(KEY), Telegram(BOT_TOKEN)
        self.process, self.terminals, self.letters = None, [], []
        self.settings = {"brillhaven.llmProvider": "local", "brillhaven.llmLocalModel": "scripted",
                         "brillhaven.llmLocalBaseURL": self.brain.url + "/v1",
                         "brillhaven.avatarStyle": "mascot"}  # the 3D face is slow without a graphics card
        self.secrets = {"brillhaven.llmLocalAPIKey": KEY}
        self.environment = {"BRILLHAVEN_SETUP": "done", "BRILLHAVEN_TELEGRAM_API_URL": self.telegram.url,
                            "TMPDIR": str(self.temporary), "QT_LINUX_ACCESSIBILITY_ALWAYS_ON": "1"}
        os.umask(0o022)
        ctypes.CDLL(None).prctl(PR_SET_CHILD_SUBREAPER, 1, 0, 0, 0)  # what it leaves running becomes our child

    def install_recognizer(self):
        tones, scripts = self.scratch / "tones", self.executable.parent / "Brillhaven_Brillhaven.bundle/scripts"
        subprocess.run([sys.executable, user.TONE_MODEL, "make", tones], check=True)
        subprocess.run(["bash", scripts / "setup-viridu.sh", self.data / "viridu-0.2.4", scripts / "viridu_worker.py"],
                       env=os.environ | {"BRILLHAVEN_SPEECH_MODEL_LIST": str(tones / "model.list")},
                       stdout=subprocess.DEVNULL, check=True)

    def pair_with_telegram(self):
        self.settings |= {"brillhaven.telegramEnabled": True, "brillhaven.telegramAllowlistRaw": str(PAIRED_USER)}
        self.secrets["brillhaven.telegramBotToken"] = BOT_TOKEN
        if any(self.executable.is_relative_to(place) for place in (self.home, "/tmp", "/var/tmp")):
            installed = Path("/opt/brillhaven")  # the gateway does not run from there
            shutil.copytree(self.executable.parent / "Brillhaven_Brillhaven.bundle",
                            installed / "Brillhaven_Brillhaven.bundle", dirs_exist_ok=True)
            shutil.copy(self.executable.parent / "WebEngine.so", installed)
            self.executable = Path(shutil.copy(self.executable, installed))

    def open_terminal(self):
        self.terminals.append(Terminal(self.scratch, self.home))
        return self.terminals[-1]

    def open_letter(self, *drafts):
        self.letters.append(Writer(self.scratch, self.build / "tests/Journeys/Writer", *drafts))
        return self.letters[-1]

    def open_agent(self, project, projects=None):
        """The phrase was once dictated to it."""
        self.terminals.append(Agent(self.scratch, self.home, (projects or self.home / "Projects") / project, PHRASE))
        return self.terminals[-1]

    def start(self):
        """Settings and secrets count for the first start; the program moves the secrets to their store itself."""
        preferences = self.home / ".config/Brillhaven/com.corvanel.brillhaven.cbor"
        if self.settings and not preferences.exists():
            preferences.parent.mkdir(parents=True)
            preferences.touch(0o600)
            preferences.write_bytes(cbor(self.settings | self.secrets))
        with (self.scratch / "log").open("w") as log, (self.scratch / "errors").open("w") as errors:
            self.process = subprocess.Popen([self.executable], cwd=self.home, env=os.environ | self.environment,
                                            stdin=subprocess.DEVNULL, stdout=log, stderr=errors)
        waiting.watchers[:] = [self.check_life, self.check_process_list]
        self.await_line("[Automation] loopback chat API ready")
        self.get("status")  # answered only once the start is over

    def open_again(self):
        """As a desktop's shortcut would."""
        subprocess.run([self.executable], env=os.environ | self.environment, check=True, stdout=subprocess.DEVNULL)
        until("its island to have the keys", lambda: any(map(controls.is_active, controls.shown("Brillhaven".__eq__))))

    def log(self):
        return read(self.scratch / "log").decode(errors="replace")

    def errors(self):
        return read(self.scratch / "errors").decode(errors="replace")

    def await_line(self, text, count=1):
        until(f"“{text}” in the log", lambda: self.log().count(text) >= count)

    def get(self, route):
        token = (self.data / "automation.token").read_text()
        request = urllib.request.Request(f"http://127.0.0.1:19877/v1/{route}",
                                         headers={"Authorization": f"Bearer {token}"})
        with urllib.request.urlopen(request, timeout=waiting.LIMIT) as answer:
            return json.load(answer)

    def await_answer(self, text):
        def is_given():
            status = self.get("status")
            return not status["busy"] and any(text in line["text"] for line in status["chat"][-2:])
        until(f"the answer “{text}”", is_given)

    def await_session(self, agent):
        until("the session's card", lambda: agent.id.encode() in read(self.data / "island-sessions.json"))

    def files(self):
        found = (Path(folder, name) for place in (self.home, self.temporary) for folder, _, names in os.walk(place)
                 for name in names)
        return [file for file in found if file.is_file() and not file.is_symlink()]

    def logs(self):
        return [self.scratch / "log", *(file for file in self.files() if file.suffix in (".log", ".jsonl")
                                        and ".claude" not in file.parts)]

    def end(self):
        self.check_life()
        waiting.watchers[:] = [self.check_process_list]
        self.process.terminate()
        until("the program's end", lambda: self.process.poll() is not None)
        assert self.process.returncode == 0, f"It ended with {self.process.returncode}"
        self.await_end_of_helpers()
        # On a busy machine, Qt complains when the accessibility bus is slow to answer, and Xlib of a notice that Qt hands it
        # while another thread draws.
        faults = [line for line in self.errors().splitlines()
                  if not line.startswith(("QSpiApplication::", "Xlib: sequence lost"))]
        assert not faults, "It wrote to standard error"
        self.check_files()

    def kill(self):
        self.process.kill()
        self.process.wait()
        waiting.watchers[:] = [self.check_process_list]
        self.await_end_of_helpers()

    def await_end_of_helpers(self):
        until("the end of all that it started", lambda: not self.orphans())

    def orphans(self):
        ours = [*(each.xterm.pid for each in self.terminals), *(each.pid for each in self.letters), self.process.pid]
        return [line for pid, line in processes().items() if parent_of(pid) == os.getpid() and pid not in ours]

    def check_life(self):
        assert self.process.poll() is None, f"It ended by itself, with {self.process.returncode}"

    def check_process_list(self):
        for line in processes().values():
            assert KEY not in line and BOT_TOKEN not in line, f"A secret is in the process list: {line}"

    def check_files(self):
        for log in self.logs():
            assert KEY.encode() not in read(log) and BOT_TOKEN.encode() not in read(log), f"A secret is in {log}"
        assert PHRASE not in self.log().lower(), "What was said is in the log"
        for file in self.files():
            content = read(file).lower()
            assert content[8:12] != b"wave", f"A recording is left: {file}"
            way = set(file.parents) - {self.home, *self.home.parents}  # a home may be open to others
            is_open = file.stat().st_mode & 0o044 and all(folder.stat().st_mode & 0o011 for folder in way)
            for planted in (KEY, BOT_TOKEN, PHRASE):
                assert not (is_open and planted.encode() in content), f"Others can read “{planted}” in {file}"

    def report(self):
        print(f"--- log\n{self.log()[-5000:]}--- standard error\n{self.errors()[:20000]}--- left running\n{self.orphans()}")
        with contextlib.suppress(OSError):
            print("--- status", self.get("status"), self.get("performance"), sep="\n")
        picture = self.build / f"tests/pictures/journey-{self.scratch.name}.png"
        picture.parent.mkdir(parents=True, exist_ok=True)
        output("import", "-window", "root", picture)
        print(f"--- the screen is in {picture}", flush=True)

    def __enter__(self):
        return self

    def __exit__(self, failure, *_):
        has_passed = False
        try:
            if not failure:
                self.end()
                has_passed = True
        finally:
            if self.process and not has_passed:
                self.report()
                self.process.kill()
            for window in self.terminals + self.letters:
                window.close()
