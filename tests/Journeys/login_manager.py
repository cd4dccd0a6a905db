"""As much of a login manager as GNOME asks before it locks a screen."""
from pathlib import Path

import dbus
import dbus.service
from dbus.mainloop.glib import DBusGMainLoop
from gi.repository import GLib

GDM, LOGIND = "org.gnome.DisplayManager", "org.freedesktop.login1"
SESSION = "/org/freedesktop/login1/session/auto"


class Answers(dbus.service.Object):
    facts = {"Version": "43", "LockedHint": False, "Active": True}

    @dbus.service.method("org.freedesktop.DBus.Properties", "ss", "v")
    def Get(self, _interface, name):
        return self.facts[name]

    @dbus.service.method("org.freedesktop.DBus.Properties", "s", "a{sv}")
    def GetAll(self, _interface):
        return self.facts

    @dbus.service.method(LOGIND + ".Manager", "s", "o")
    def GetSession(self, _name):
        return dbus.ObjectPath(SESSION)


Path("/run/systemd/seats").mkdir(parents=True)
names = [dbus.service.BusName(name, dbus.SystemBus(mainloop=DBusGMainLoop())) for name in (GDM, LOGIND)]
objects = [Answers(names[0], path) for path in
           ("/org/gnome/DisplayManager/Manager", "/org/freedesktop/login1", SESSION)]
GLib.MainLoop().run()
