"""scripts/shielded python3 -B tests/Journeys/picture.py BUILD PICTURE: the open island, with sessions of several agents."""
import subprocess
import sys
from pathlib import Path

import user
from program import Program
from terminals import output
from waiting import until


def colour_below_the_strip():
    return output("import", "-window", "root", "-crop", "1x1+756+200", "txt:-")


build, picture = map(Path, sys.argv[1:])
program = Program(build / "src/Brillhaven")
program.environment["BRILLHAVEN_TRACE"] = "1"
subprocess.run([build / "bench/GenerateHome", program.home, "--sessions", "2", "--live", "2", "--minutes", "15"], check=True)
program.start()
program.await_line("end journey.sessionListPublish")
desktop = colour_below_the_strip()
user.open_island(program)
program.await_line("[Perf] expansion")
until("the island on the screen", lambda: colour_below_the_strip() != desktop)
output("import", "-window", "root", picture)
