"""The program's controls as a screen reader finds them."""
import ctypes
from collections import namedtuple
from ctypes import POINTER, c_char_p, c_int, c_void_p

Control = namedtuple("Control", "role name x y is_enabled has_focus accessible")
ACTIVE, ENABLED, FOCUSED, SHOWING = 1, 8, 12, 25

atspi = ctypes.CDLL("libatspi.so.0")


def function(name, result, *arguments):
    found = getattr(atspi, name)
    found.restype, found.argtypes = result, arguments
    return found


get_desktop = function("atspi_get_desktop", c_void_p, c_int)
get_child_count = function("atspi_accessible_get_child_count", c_int, c_void_p, c_void_p)
get_child = function("atspi_accessible_get_child_at_index", c_void_p, c_void_p, c_int, c_void_p)
get_parent = function("atspi_accessible_get_parent", c_void_p, c_void_p, c_void_p)
get_name = function("atspi_accessible_get_name", c_char_p, c_void_p, c_void_p)
get_role = function("atspi_accessible_get_role_name", c_char_p, c_void_p, c_void_p)
get_states = function("atspi_accessible_get_state_set", c_void_p, c_void_p)
has_state = function("atspi_state_set_contains", c_int, c_void_p, c_int)
get_text = function("atspi_text_get_text", c_char_p, c_void_p, c_int, c_int, c_void_p)
get_extents = function("atspi_component_get_extents", POINTER(c_int * 4), c_void_p, c_int, c_void_p)


def around(control):
    """The names of all that it lies in."""
    names, parent = [], get_parent(control.accessible, None)
    while parent:
        names.append((get_name(parent, None) or b"").decode())
        parent = get_parent(parent, None)
    return names


def shown(wanted=lambda name: True):
    """Those on the screen whose name is wanted."""
    if atspi.atspi_init() == 0:
        atspi.atspi_set_timeout(60_000, -1)
    for application in children(get_desktop(0)):
        yield from below(application, wanted)


def children(parent):
    """Not all cells of a spreadsheet: there are billions."""
    return filter(None, (get_child(parent, index, None) for index in range(min(get_child_count(parent, None), 400))))


def below(parent, wanted):
    for child in children(parent):
        states = get_states(child)
        if not has_state(states, SHOWING):
            continue
        name = (get_name(child, None) or b"").decode()
        if wanted(name) and (extents := get_extents(child, 0, None)):
            x, y, width, height = extents.contents
            yield Control((get_role(child, None) or b"").decode(), name, x + width // 2, y + height // 2,
                          has_state(states, ENABLED), has_state(states, FOCUSED), child)
        yield from below(child, wanted)


def is_active(window):
    return has_state(get_states(window.accessible), ACTIVE)


def is_in_active_window(control):
    parent = control.accessible
    while parent and not has_state(get_states(parent), ACTIVE):
        parent = get_parent(parent, None)
    return bool(parent)
