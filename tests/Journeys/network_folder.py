"""python3 network_folder.py FOLDER PROJECT

Serves FOLDER as a network drive would, with one empty folder PROJECT in it. Once this process is stopped (SIGSTOP),
whoever looks into it waits for ever. Wants the right to mount, as in `unshare -Urm`.
"""
import ctypes
import errno
import os
import stat
import struct
import sys

LOOKUP, FORGET, GETATTR, STATFS, INIT, OPENDIR, READDIR, RELEASEDIR, BATCH_FORGET = 1, 2, 3, 17, 26, 27, 28, 29, 42
ROOT, PROJECT = 1, 2
folder, project = sys.argv[1:]

device = os.open("/dev/fuse", os.O_RDWR)
options = f"fd={device},rootmode=40000,user_id={os.getuid()},group_id={os.getgid()},allow_other"
if ctypes.CDLL(None, use_errno=True).mount(b"drive", folder.encode(), b"fuse", 0, options.encode()):
    sys.exit(os.strerror(ctypes.get_errno()))


def attributes(inode):
    return struct.pack("<6Q10I", inode, 0, 0, 0, 0, 0, 0, 0, 0, stat.S_IFDIR | 0o755, 2, os.getuid(), os.getgid(), 0,
                       4096, 0)


def answer(operation, inode, content):
    if operation == INIT:
        return struct.pack("<4I2H2I2H8I", 7, 31, 65536, 0, 12, 10, 4096, 1, *[0] * 10)
    if operation == GETATTR:
        return struct.pack("<Q2I", 0, 0, 0) + attributes(inode)
    if operation == LOOKUP and inode == ROOT and content.rstrip(b"\0").decode() == project:
        return struct.pack("<4Q2I", PROJECT, 0, 0, 0, 0, 0) + attributes(PROJECT)
    if operation == LOOKUP:
        return errno.ENOENT
    if operation == OPENDIR:
        return struct.pack("<Q2I", 0, 0, 0)
    if operation == STATFS:
        return struct.pack("<5Q10I", 1, 1, 1, 1, 1, 4096, 255, 4096, *[0] * 7)
    return b"" if operation in (READDIR, RELEASEDIR) else errno.ENOSYS


while True:
    request = os.read(device, 1 << 17)
    _, operation, unique, inode = struct.unpack_from("<IIQQ", request)
    if operation in (FORGET, BATCH_FORGET):
        continue
    answered = answer(operation, inode, request[40:])
    error, body = (-answered, b"") if isinstance(answered, int) else (0, answered)
    os.write(device, struct.pack("<IiQ", 16 + len(body), error, unique) + body)
