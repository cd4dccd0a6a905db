"""Asks the same ten questions on any of eight desktops, with the pointer and the keys of a person who sits before it:

    scripts/shielded scripts/with-sound python3 -B tests/Journeys/desktops.py build/src/Brillhaven i3

Each desktop comes from its own packages, which no other test needs, so this never runs by itself."""
import os
import re
import shutil
import subprocess
import sys
import time
from functools import cached_property
from pathlib import Path
from typing import NamedTuple

import controls
import user
import waiting
from program import PHRASE, Program, read
from terminals import Terminal, output
from waiting import until

OUTER = ":5"  # On Wayland, only what comes from the display below passes through the desktop, as a person's hands do.
WIDTH, HEIGHT = 1512, 982
GNOME = {"XDG_CURRENT_DESKTOP": "GNOME", "XDG_MENU_PREFIX": "gnome-"}
KDE = {"XDG_CURRENT_DESKTOP": "KDE", "KDE_FULL_SESSION": "true", "KDE_SESSION_VERSION": "5"}
XFCE = {"XDG_CURRENT_DESKTOP": "XFCE", "XDG_DATA_DIRS": "/usr/share/xfce4:/usr/local/share:/usr/share"}
CALL = "dbus-send --session --print-reply --dest="
SHELL = CALL + "org.gnome.Shell /org/gnome/Shell org.freedesktop.DBus.Properties"
OVERVIEW = ["string:org.gnome.Shell", "string:OverviewActive"]
KDE_LOCKS = CALL + "org.freedesktop.ScreenSaver /ScreenSaver org.freedesktop.ScreenSaver.Lock"
GNOME_LOCKS = CALL + "org.gnome.ScreenSaver /org/gnome/ScreenSaver org.gnome.ScreenSaver.SetActive boolean:true"


class Kind(NamedTuple):
    packages: str
    environment: dict
    commands: list
    logout: str = ""  # where it is empty, the session ends with its first command
    lock: str = "i3lock -n"


DESKTOPS = {
    "i3": Kind("i3-wm dunst i3lock", {"XDG_CURRENT_DESKTOP": "i3"}, ["i3", "dunst"], "i3-msg exit"),
    "xfce": Kind("xfce4-session xfwm4 xfce4-panel xfce4-notifyd i3lock", XFCE, ["xfce4-session"],
                 "xfce4-session-logout --logout --fast"),
    "mate": Kind("mate-session-manager marco mate-panel mate-settings-daemon mate-notification-daemon i3lock",
                 {"XDG_CURRENT_DESKTOP": "MATE"}, ["mate-session"], "mate-session-save --force-logout"),
    "cinnamon": Kind("cinnamon i3lock", {"XDG_CURRENT_DESKTOP": "X-Cinnamon"},
                     ["cinnamon-session --session cinnamon2d"], "cinnamon-session-quit --logout --no-prompt --force"),
    "gnome-x11": Kind("gnome-shell i3lock python3-dbus python3-gi", GNOME, ["gnome-shell --x11 --unsafe-mode"]),
    "gnome-wayland": Kind("gnome-shell gjs xwayland konsole python3-dbus python3-gi",
                          GNOME | {"MUTTER_DEBUG_DUMMY_MODE_SPECS": f"{WIDTH}x{HEIGHT}"},
                          ["gnome-shell --nested --wayland --unsafe-mode --wayland-display wayland-0"],
                          lock=GNOME_LOCKS),
    "kde-x11": Kind("plasma-workspace kwin-x11 i3lock", KDE, ["startplasma-x11"],
                    CALL + "org.kde.Shutdown /Shutdown org.kde.Shutdown.logout"),
    "kde-wayland": Kind("plasma-workspace kwin-wayland xwayland konsole", KDE,
                        [f"kwin_wayland --x11-display {OUTER} --width {WIDTH} --height {HEIGHT} --xwayland "
                         "--socket wayland-0", "plasmashell"], lock=KDE_LOCKS),
}


class Desktop:
    def __init__(self, name):
        self.kind = DESKTOPS[name]
        self.is_wayland = name.endswith("wayland")
        self.log = Path.home() / "desktop.log"
        self.server = subprocess.Popen(["Xvfb", OUTER, "-screen", "0", f"{WIDTH}x{HEIGHT}x24", "-dpi", "96",
                                        "-nolisten", "tcp"], stderr=subprocess.DEVNULL)
        bus = f"unix:path={os.environ['XDG_RUNTIME_DIR']}/system-bus"  # session managers want one, even if it is empty
        subprocess.run(["dbus-daemon", "--session", "--fork", f"--address={bus}"], check=True)
        os.environ |= self.kind.environment | {"DBUS_SYSTEM_BUS_ADDRESS": bus, "DISPLAY": OUTER, "HANDS": OUTER,
                                               "XDG_SESSION_TYPE": "x11"}
        until("the display", lambda: output("xdpyinfo"))
        self.announce(*self.kind.environment, "DISPLAY", "DBUS_SYSTEM_BUS_ADDRESS")
        Path("/tmp/.ICE-unix").mkdir(mode=0o1777, exist_ok=True)  # the session managers' sockets
        configuration = Path.home() / ".config/i3/config"
        configuration.parent.mkdir(parents=True)
        configuration.write_text("workspace_layout tabbed\n")
        self.parts = []
        for command in self.kind.commands:
            self.parts.append(self.start(command))
            if self.is_wayland and len(self.parts) == 1:
                self.follow_into_wayland()
        until("a window manager", lambda: "window id" in output("xprop", "-root", "_NET_SUPPORTING_WM_CHECK"))
        if name.startswith("gnome"):
            until("its overview, which takes the first click", self.shows_overview)
            until("the end of that", self.has_left_overview)

    def start(self, command):
        program, *arguments = command.split()
        assert shutil.which(program), f"Install {self.kind.packages}"
        if program == "gnome-shell":
            self.free_gnome_from_systemd()
            self.let_gnome_lock()
            user.ISLAND_EDGE = 34  # just below its panel
        if program == "kwin_wayland":  # A copy lacks the file's capability, with which it doesn't start in here.
            program = shutil.copy(shutil.which(program), Path.home())
        return subprocess.Popen([program, *arguments], stdout=self.log.open("a"), stderr=subprocess.STDOUT)

    def free_gnome_from_systemd(self):
        """It serves no X11 program after looking for systemd in vain."""
        place, file = "/org/gnome/shell/ui", "windowManager.js"
        script = output("gresource", "extract", "/usr/lib/gnome-shell/libgnome-shell.so", f"{place}/{file}")
        (Path.home() / file).write_text(script.replace("status = false", "status = true"))
        os.environ["G_RESOURCE_OVERLAYS"] = f"{place}/{file}={Path.home() / file}"

    def shows_overview(self):
        return "true" in output(*f"{SHELL}.Get".split(), *OVERVIEW)

    def has_left_overview(self):
        output(*f"{SHELL}.Set".split(), *OVERVIEW, "variant:boolean:false")
        return "false" in output(*f"{SHELL}.Get".split(), *OVERVIEW)

    def let_gnome_lock(self):
        os.environ["XDG_SESSION_ID"] = "1"
        subprocess.Popen([sys.executable, "-B", Path(__file__).with_name("login_manager.py")])
        names = "dbus-send --system --print-reply --dest=org.freedesktop.DBus / org.freedesktop.DBus.ListNames".split()
        until("its login manager", lambda: "org.freedesktop.login1" in output(*names))

    def follow_into_wayland(self):
        runtime = Path(os.environ["XDG_RUNTIME_DIR"])
        until("Wayland", (runtime / "wayland-0").exists)
        os.environ |= {"XDG_SESSION_TYPE": "wayland", "WAYLAND_DISPLAY": "wayland-0"}
        sockets = Path("/tmp/.X11-unix")
        before = {"X99", "X" + OUTER[1:]}
        inner = until("Xwayland", lambda: {each.name for each in sockets.iterdir()} - before)
        os.environ["DISPLAY"] = ":" + min(inner)[1:]
        for way_in in runtime.glob(".mutter-Xwaylandauth.*"):
            os.environ["XAUTHORITY"] = str(way_in)
        self.announce("DISPLAY", "XAUTHORITY", "WAYLAND_DISPLAY", "XDG_SESSION_TYPE")

    def join_session(self):
        """As one of the programs that the session manager asks to end."""
        for environment in Path("/proc").glob("[0-9]*/environ"):
            if manager := re.search(rb"\0SESSION_MANAGER=([^\0]+)", read(environment)):
                os.environ["SESSION_MANAGER"] = manager[1].decode()
                return True
        return False

    def end(self):
        if self.kind.logout:
            subprocess.run(self.kind.logout.split(), stdout=subprocess.DEVNULL)
        else:
            self.parts[0].terminate()
        return happens(lambda: self.parts[0].poll() is not None, 40)

    def announce(self, *names):
        subprocess.run(["dbus-update-activation-environment", *names], check=True)


def gets_click(terminal, x, y):
    before = terminal.typed().count("\x1b[M")
    user.xdotool("mousemove", x, y)
    time.sleep(0.5)
    user.xdotool("click", 1)
    return happens(lambda: terminal.typed().count("\x1b[M") > before)


class WaylandWall:
    """What Xwayland does with a click that the desktop gave to a window of ours tells nothing about other programs."""

    def __init__(self, program):
        self.input = program.scratch / "clicks"
        command = 'stty -icanon; printf "\\033[?1000h"; exec cat >"$0"'
        self.process = subprocess.Popen(["konsole", "--fullscreen", "-e", "sh", "-c", command, self.input],
                                        env=os.environ | {"QT_QPA_PLATFORM": "wayland"}, stderr=subprocess.DEVNULL)
        until("a window of Wayland", self.input.exists)
        time.sleep(4)  # for it to be where it belongs

    def typed(self):
        return self.input.read_text(errors="replace")


class Wall(Terminal):
    """Fills the screen behind all of ours, and notes clicks as well as keys."""

    def __init__(self, program):
        super().__init__(program.scratch, program.home, geometry="245x66+0+30")
        with open(f"/proc/{self.pid}/fd/0", "w") as terminal:
            terminal.write("\x1b[?1000h")

    def gets(self, text):
        user.xdotool("type", text)
        return happens(lambda: text in self.typed())


def happens(condition, within=5):
    end = time.monotonic() + within
    while time.monotonic() < end:
        if condition():
            return True
        time.sleep(0.05)
    return False


class Trial:
    def __init__(self, executable, desktop):
        self.desktop = Desktop(desktop)
        self.program = program = Program(executable)
        program.settings["brillhaven.toolApprovalPosture"] = "off"
        program.install_recognizer()
        self.agent = program.open_agent("lantern")
        self.notes = program.scratch / "notifications"
        with self.notes.open("w") as notes:
            subprocess.Popen(["stdbuf", "-oL", "dbus-monitor", "interface='org.freedesktop.Notifications'"],
                             stdout=notes)
        self.is_managed = happens(self.desktop.join_session)
        program.start()
        program.await_session(self.agent)
        user.see("Ilvane")
        self.behind = WaylandWall(program) if self.desktop.is_wayland else self.wall

    @cached_property
    def wall(self):
        return Wall(self.program)

    def write_in_island(self):
        user.open_island(self.program)
        user.click("Open message field", "Message…", so_that=user.can_write)
        user.xdotool("type", "rm -rf build")

    def answer_click_below_closed_island(self):
        return gets_click(self.behind, WIDTH // 2, 500)

    def answer_click_beside_companion(self):
        head = next(controls.shown("Ilvane".__eq__))
        return gets_click(self.behind, head.x - 120, head.y) and gets_click(self.behind, head.x, head.y - 120)

    def answer_click_beside_open_island(self):
        user.open_island(self.program)
        reaches = gets_click(self.behind, 1250, 330)
        if self.desktop.is_wayland:
            self.behind.process.terminate()
        return reaches

    def answer_keys_follow_a_click(self):
        wall = self.wall
        self.write_in_island()
        return gets_click(wall, 150, 700) and wall.gets("after the click")

    def answer_keys_return_after_collapse(self):
        wall = self.wall
        gets_click(wall, 150, 700)
        self.write_in_island()
        user.leave_island(self.program)
        return wall.gets("after collapse")

    def answer_dictation(self):
        before = self.wall.typed().lower().count(PHRASE)
        user.speak(self.program, user.TYPE_KEY, PHRASE)
        return happens(lambda: self.wall.typed().lower().count(PHRASE) > before, 30)

    def answer_order(self):
        self.program.brain.will_call("continue_session", query="claude lantern", message="fix the failing test")
        user.ask(self.program, "Tell the Claude in lantern to fix the failing test")
        return happens(lambda: "fix the failing test" in " ".join(self.agent.prompts), 30)

    def answer_notification(self):
        before = self.notes.read_text().count("member=Notify")
        user.ask(self.program, "set a timer for 15 seconds")
        user.leave_island(self.program)  # which shows it itself while it has the keys
        return happens(lambda: self.notes.read_text().count("member=Notify") > before, 30)

    def answer_silence_while_locked(self):
        def is_heard():
            before = self.program.log().count("[Audio] capture start")
            user.xdotool("keydown", user.TALK_KEY)
            is_heard = happens(lambda: self.program.log().count("[Audio] capture start") > before)
            user.xdotool("keyup", user.TALK_KEY)
            return is_heard

        gets_click(self.wall, 150, 700)  # on Wayland, only an X11 program's keys reach others
        if not is_heard():
            return False
        locker = subprocess.Popen(self.desktop.kind.lock.split(), stdout=subprocess.DEVNULL)
        time.sleep(2)
        if is_heard():
            return False
        locker.terminate()
        locker.wait()
        return self.desktop.is_wayland or happens(is_heard, 20)  # nobody here can unlock the other lockers

    def answer_end_with_session(self):
        """By its own end if it is asked to, else by that of the display."""
        waiting.watchers.clear()
        process = self.program.process
        has_ended = self.desktop.end()
        self.desktop.server.terminate()  # as a display manager does
        return has_ended and happens(lambda: process.poll() is not None, 10) and process.returncode == (
            0 if self.is_managed else 1)


def main(executable, desktop, *only):
    waiting.LIMIT = 60
    try:
        trial = Trial(executable, desktop)
    except AssertionError:
        print((Path.home() / "desktop.log").read_text(errors="replace")[-3000:])
        raise
    failures = 0
    for question in [name for name in vars(Trial) if name.startswith("answer_")]:
        name = question[len("answer_"):].replace("_", " ")
        if only and not any(word in name for word in only):
            continue
        try:
            answer = "yes" if getattr(trial, question)() else "NO"
        except AssertionError as problem:
            answer = f"NO: {problem}"
        failures += answer != "yes"
        print(f"{desktop}: {name}: {answer}", flush=True)
        picture = trial.program.build / f"tests/pictures/{desktop}-{name.replace(' ', '-')}.png"
        picture.parent.mkdir(parents=True, exist_ok=True)
        output("import", "-display", OUTER, "-window", "root", picture)
    print(trial.program.errors()[-2000:])
    trial.program.process.kill()
    return failures


if __name__ == "__main__":
    sys.exit(main(*sys.argv[1:]))
