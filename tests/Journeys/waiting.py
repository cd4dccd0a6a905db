"""Nothing here waits for a time, only for something to be so. The limit is for a machine that is far too busy."""
import time

LIMIT = 180
watchers = []  # asked at every look; one that raises ends the wait


def until(what, condition, pause=0.05):
    """The first answer of `condition` that is not empty."""
    end = time.monotonic() + LIMIT
    while True:
        for watcher in watchers:
            watcher()
        if answer := condition():
            return answer
        assert time.monotonic() < end, f"Waited in vain for {what}"
        time.sleep(pause)
