/*
 * Finds the key and modifiers that type a character by searching the server's keyboard mapping.
 * `keyFor` first tries `presentKeyFor`; if that finds nothing, it writes the character onto a key
 * without symbols, or else onto the borrowed key unused for longest, and searches again.
 * `m_borrowed` keeps these keys in order of use, and each use starts the wait anew, after which
 * `giveBack` empties them all. The mapping belongs to the server, so other programs see the
 * changes too, and the destructor must undo them.
 */
#include "Platform/Linux/X11/XCharacterKeys.h"

#include "Platform/Facilities/Clock.h"

#include <QLibrary>

#include <xcb/xinput.h>

#include <span>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// A busy program looks up what a key means only when it handles the press.
constexpr auto borrowingTime = 2s;
constexpr xcb_input_device_id_t corePointer = 2;

// Combined with a character's number it gives a symbol for that character: U+20AC becomes
// 0x10020AC.
constexpr xcb_keysym_t unicode = 0x1000000;

/// The symbol that layouts have for a character. Many letters, such as the Cyrillic ones, have older names than their
/// number in Unicode.
static xcb_keysym_t symbolOf(char32_t character)
{
    using Named = xcb_keysym_t (*)(uint32_t);
    static const auto named = Named(QLibrary::resolve(u"xkbcommon"_s, 0, "xkb_utf32_to_keysym")); // Qt needs it too
    constexpr xcb_keysym_t returnSymbol = 0xff0d, tabSymbol = 0xff09;
    if (character == U'\n' || character == U'\r')
        return returnSymbol;
    if (character == U'\t')
        return tabSymbol;
    // Without a symbol `keyFor` gives up before it changes any key.
    if (QChar::category(character) == QChar::Other_Control || QChar::isSurrogate(character))
        return XCB_NO_SYMBOL;
    // In this range the symbol has the character's own number: é is 0xE9 in both.
    if (character < 0x100)
        return character;
    return named ? named(character) : unicode | character;
}

// A layout may use either symbol, so both are kept: Cyrillic а, U+0430, is 0x6C1 by name and
// 0x1000430 by number. Case matters because Caps Lock acts on letters alone.
static XCharacterKeys::Sign signOf(char32_t character)
{
    return {symbolOf(character), unicode | character, QChar::toLower(character) != QChar::toUpper(character)};
}

using Mapping = xcb_get_keyboard_mapping_reply_t;

static XReply<Mapping> mappingOf(const XConnection &x)
{
    const xcb_setup_t &setup = *xcb_get_setup(x.xcb());
    // Key codes run from 8 to 255 at most, so the count is no more than 248 and fits in a byte.
    const auto count = quint8(setup.max_keycode - setup.min_keycode + 1);
    return x.reply(xcb_get_keyboard_mapping_reply, xcb_get_keyboard_mapping(x.xcb(), setup.min_keycode, count));
}

// The mapping is one flat array with the same number of symbols for each key, and `index` counts
// from the lowest code. With 7 symbols a key, index 3 starts at entry 21. The span points into the
// reply, which must outlive it.
static std::span<const xcb_keysym_t> symbolsAt(const Mapping &map, int index)
{
    return {xcb_get_keyboard_mapping_keysyms(&map) + qsizetype(index) * map.keysyms_per_keycode,
            map.keysyms_per_keycode};
}

static bool meansNothing(std::span<const xcb_keysym_t> symbols)
{
    return std::ranges::count(symbols, xcb_keysym_t(XCB_NO_SYMBOL)) == std::ssize(symbols);
}

// Searches from the highest code down. A misread key is returned only if no other is free.
std::optional<quint8> XCharacterKeys::keyWithoutMeaning() const
{
    constexpr quint8 misreadByViewers[] = {178, 183, 248}; // GTK's viewers of other machines take them for one key
    const xcb_setup_t &setup = *xcb_get_setup(m_x.xcb());
    const auto map = mappingOf(m_x);
    std::optional<quint8> lastResort;
    for (int index = setup.max_keycode - setup.min_keycode; map && index > 0; --index) {
        const auto xKey = quint8(setup.min_keycode + index);
        if (!meansNothing(symbolsAt(*map, index)))
            continue;
        if (!std::ranges::count(misreadByViewers, xKey))
            return xKey;
        lastResort = xKey;
    }
    return lastResort;
}

std::optional<quint8> XCharacterKeys::composeKeyAmong(const QList<quint8> &xKeys) const
{
    constexpr xcb_keysym_t compose = 0xff20;
    const auto map = mappingOf(m_x);
    const auto found = std::ranges::find_if(xKeys, [&](quint8 xKey) {
        return map && symbolsAt(*map, xKey - xcb_get_setup(m_x.xcb())->min_keycode).front() == compose;
    });
    return found == xKeys.end() ? std::nullopt : std::optional(*found);
}

/// The server lists two signs of the first layout, two of the second, and then what AltGr makes of each.
static std::optional<int> levelOf(const XCharacterKeys::Sign &sign, std::span<const xcb_keysym_t> symbols, int layout,
                                  int levels)
{
    for (int level = 0; level < levels; ++level) {
        // In the first layout levels 0 to 3 lie at places 0, 1, 4 and 5, in the second at 2, 3, 6
        // and 7. A key with fewer symbols simply lacks the higher places.
        const auto place = size_t(level / 2 * 4 + layout * 2 + level % 2);
        if (place < symbols.size() && (symbols[place] == sign.symbol || symbols[place] == sign.otherSymbol))
            return level;
    }
    return {};
}

std::optional<XCharacterKeys::Key> XCharacterKeys::presentKeyFor(const Sign &sign) const
{
    constexpr xcb_keysym_t altGr = 0xfe03;
    constexpr int altGrKey = 108, lastCommonKey = 135; // virtual machines lack many keys beyond the last
    const xcb_setup_t &setup = *xcb_get_setup(m_x.xcb());
    const auto map = mappingOf(m_x);
    const auto state =
        m_x.reply(xcb_input_xi_query_pointer_reply, xcb_input_xi_query_pointer(m_x.xcb(), m_x.root(), corePointer));
    if (sign.symbol == XCB_NO_SYMBOL || !map || map->keysyms_per_keycode < 2 || !state)
        return {};

    const int active = state->group.base + state->group.locked; // the server doesn't fill in the effective group
    // Without AltGr on its usual key the upper two levels can't be typed, so they aren't searched.
    int levels = symbolsAt(*map, altGrKey - setup.min_keycode).front() == altGr ? 4 : 2;
    std::optional<Key> found;
    for (int index = 1; index <= setup.max_keycode - setup.min_keycode; ++index) { // the lowest code stands for no key
        const auto xKey = quint8(setup.min_keycode + index);
        const bool isBorrowed = m_borrowed.contains(xKey);
        if (xKey > lastCommonKey && !isBorrowed)
            continue;
        // `assign` fills only the first two places, so a borrowed key is looked up in the first
        // layout whichever is active. Other keys are skipped while a third or fourth layout is
        // active, as `levelOf` knows the places of two.
        const int layout = isBorrowed ? 0 : active;
        const auto level = layout < 2 ? levelOf(sign, symbolsAt(*map, index), layout, levels) : std::nullopt;
        if (level) {
            // Caps Lock swaps the two signs of a letter: with it on, A at level 1 needs no Shift,
            // but a at level 0 does.
            const bool isTurned = *level < 2 && sign.hasCase && (state->mods.locked & XCB_MOD_MASK_LOCK);
            found = Key{xKey, (*level % 2 == 1) != isTurned, *level >= 2};
            // After a match at level 2 or 3 this is 2, so later keys are searched without AltGr.
            // After level 0 or 1 it is 0, and no later key can replace the match.
            levels = *level / 2 * 2; // from now on only a key that needs no AltGr is better
        }
    }
    return found;
}

std::optional<XCharacterKeys::Key> XCharacterKeys::keyFor(char32_t character)
{
    if (const auto present = presentKeyFor(signOf(character))) {
        if (m_borrowed.contains(present->xKey))
            keepBorrowed(present->xKey);
        return present;
    }
    const xcb_keysym_t symbol = symbolOf(character);
    const auto spare = keyWithoutMeaning();
    if (symbol == XCB_NO_SYMBOL || (!spare && m_borrowed.isEmpty()))
        return {};
    const quint8 xKey = spare ? *spare : m_borrowed.constFirst();
    const char32_t lower = QChar::toLower(character);
    // The key gets both cases whichever was asked for, so ж and Ж share one key. A character
    // without case fills both places.
    assign(xKey, symbolOf(lower), character == lower ? symbolOf(QChar::toUpper(character)) : symbol);
    keepBorrowed(xKey);
    // Asked over the same connection as the change, so the reply already includes it. The search
    // also works out Shift for the present state of Caps Lock.
    return presentKeyFor(signOf(character));
}

void XCharacterKeys::assign(quint8 xKey, xcb_keysym_t plain, xcb_keysym_t shifted)
{
    const xcb_keysym_t symbols[] = {plain, shifted};
    xcb_change_keyboard_mapping(m_x.xcb(), 1, xKey, 2, symbols);
}

// Puts the key last, as the one used most recently. A wait whose number is no longer the latest
// does nothing, so keys used at 0 s and 1.5 s are both given back at 3.5 s.
void XCharacterKeys::keepBorrowed(quint8 xKey)
{
    m_borrowed.removeOne(xKey);
    m_borrowed << xKey;
    m_clock.after(borrowingTime, &m_waiting, [this, use = ++m_uses] {
        if (use == m_uses)
            giveBack();
    });
}

void XCharacterKeys::giveBack()
{
    if (m_borrowed.isEmpty())
        return;
    for (const quint8 xKey : std::exchange(m_borrowed, {}))
        assign(xKey, XCB_NO_SYMBOL, XCB_NO_SYMBOL);
    m_x.reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_x.xcb())); // waits, as the connection may close now
}
