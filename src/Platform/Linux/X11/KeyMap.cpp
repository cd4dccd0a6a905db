/*
 * Translates between the X server's key numbers and the key codes used elsewhere in the program.
 * Both directions search one table, which pairs Linux's number for a key's place with a code; X
 * numbers are higher than Linux's by 8. Keys outside the table get a code computed from their X
 * number, which `xKey()` can turn back without a row.
 */
#include "Platform/Linux/X11/KeyMap.h"

#include <linux/input-event-codes.h>

#include <algorithm>

namespace {

struct Row
{
    // The number from Linux's input header, without the 8 that X adds.
    int place;
    KeyCode code;
};

} // namespace

// clang-format off
static constexpr Row rows[] = {
    {KEY_ESC, Key::escape}, {KEY_CAPSLOCK, Key::capsLock},
    {KEY_LEFTSHIFT, Key::leftShift}, {KEY_RIGHTSHIFT, Key::rightShift},
    {KEY_LEFTCTRL, Key::leftControl}, {KEY_RIGHTCTRL, Key::rightControl},
    {KEY_LEFTALT, Key::leftOption}, {KEY_RIGHTALT, Key::rightOption},
    {KEY_LEFTMETA, Key::leftCommand}, {KEY_RIGHTMETA, Key::rightCommand},
    {KEY_COMPOSE, Key::rightCommand}, // Menu: many keyboards have no right Super
    {KEY_SCROLLLOCK, Key::function}, // the real Fn never leaves the keyboard

    {KEY_A, 0}, {KEY_S, 1}, {KEY_D, 2}, {KEY_F, 3}, {KEY_H, 4}, {KEY_G, 5}, {KEY_Z, 6}, {KEY_X, 7}, {KEY_C, 8},
    {KEY_V, 9}, {KEY_B, 11}, {KEY_Q, 12}, {KEY_W, 13}, {KEY_E, 14}, {KEY_R, 15}, {KEY_Y, 16}, {KEY_T, 17},
    {KEY_O, 31}, {KEY_U, 32}, {KEY_I, 34}, {KEY_P, 35}, {KEY_L, 37}, {KEY_J, 38}, {KEY_K, 40}, {KEY_N, 45},
    {KEY_M, 46},

    {KEY_1, 18}, {KEY_2, 19}, {KEY_3, 20}, {KEY_4, 21}, {KEY_5, 23}, {KEY_6, 22}, {KEY_7, 26}, {KEY_8, 28},
    {KEY_9, 25}, {KEY_0, 29},

    {KEY_102ND, 10}, {KEY_EQUAL, 24}, {KEY_MINUS, 27}, {KEY_RIGHTBRACE, 30}, {KEY_LEFTBRACE, 33},
    {KEY_APOSTROPHE, 39}, {KEY_SEMICOLON, 41}, {KEY_BACKSLASH, 42}, {KEY_COMMA, 43}, {KEY_SLASH, 44}, {KEY_DOT, 47},
    {KEY_GRAVE, 50},

    {KEY_ENTER, 36}, {KEY_TAB, 48}, {KEY_SPACE, 49}, {KEY_BACKSPACE, 51}, {KEY_INSERT, 114}, {KEY_HOME, 115},
    {KEY_PAGEUP, 116}, {KEY_DELETE, 117}, {KEY_END, 119}, {KEY_PAGEDOWN, 121}, {KEY_LEFT, 123}, {KEY_RIGHT, 124},
    {KEY_DOWN, 125}, {KEY_UP, 126},

    {KEY_F1, 122}, {KEY_F2, 120}, {KEY_F3, 99}, {KEY_F4, 118}, {KEY_F5, 96}, {KEY_F6, 97}, {KEY_F7, 98},
    {KEY_F8, 100}, {KEY_F9, 101}, {KEY_F10, 109}, {KEY_F11, 103}, {KEY_F12, 111}, {KEY_F13, 105}, {KEY_F14, 107},
    {KEY_F15, 113},

    {KEY_KPDOT, 65}, {KEY_KPASTERISK, 67}, {KEY_KPPLUS, 69}, {KEY_NUMLOCK, 71}, {KEY_KPSLASH, 75},
    {KEY_KPENTER, 76}, {KEY_KPMINUS, 78}, {KEY_KPEQUAL, 81}, {KEY_KP0, 82}, {KEY_KP1, 83}, {KEY_KP2, 84},
    {KEY_KP3, 85}, {KEY_KP4, 86}, {KEY_KP5, 87}, {KEY_KP6, 88}, {KEY_KP7, 89}, {KEY_KP8, 91}, {KEY_KP9, 92},
};
// clang-format on

static constexpr int firstXKey = 8;
// Lies above any 8-bit X number and above the codes written out in the table, so computed codes
// can't collide with those.
static constexpr int firstSpareCode = 256;

KeyCode KeyMap::keyCode(quint8 xKey)
{
    // X key 38 is place 30, `KEY_A`, and gives code 0. X key 200 is place 192, which has no row,
    // and gives 456. Numbers below 8 become negative places and find no row either.
    const auto *row = std::ranges::find(rows, xKey - firstXKey, &Row::place);
    return row == std::end(rows) ? KeyCode(firstSpareCode + xKey) : row->code;
}

std::optional<quint8> KeyMap::xKey(KeyCode code)
{
    // Undoes the computed codes: 456 gives 200. X numbers start at 8, so 256 to 263 are left out
    // here and end as empty below.
    if (code >= firstSpareCode + firstXKey && code <= firstSpareCode + 0xff)
        return quint8(code - firstSpareCode);
    // The order of rows matters: `Key::rightCommand` stands in two, and the right Super key
    // answers because it comes before Menu.
    const auto *row = std::ranges::find(rows, code, &Row::code);
    return row == std::end(rows) ? std::nullopt : std::optional(quint8(row->place + firstXKey));
}

bool KeyMap::repeats(quint8 xKey)
{
    const int place = xKey - firstXKey;
    // The table turns these two into modifiers, but to the keyboard they are ordinary keys, so
    // they are excepted by place.
    return !ModifierKey::of(keyCode(xKey)) || place == KEY_COMPOSE || place == KEY_SCROLLLOCK;
}
