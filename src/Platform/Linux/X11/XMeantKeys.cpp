#include "Platform/Linux/X11/XMeantKeys.h"

#include <QHash>

#include <algorithm>
#include <numeric>

/// The symbols with the keys that have them on an ordinary keyboard. AltGr is not among them: it is an Option key by
/// its place alone.
static constexpr std::pair<xcb_keysym_t, quint8> ordinaryKeys[] = {
    {0xff1b, 9},   {0xffe5, 66}, {0xffe1, 50},  {0xffe2, 62},  {0xffe3, 37},
    {0xffe4, 105}, {0xffe9, 64}, {0xffea, 108}, {0xffeb, 133}, {0xffec, 134},
};

/// The keys from A to Z on an American keyboard.
static constexpr quint8 letterKeys[] = {38, 56, 54, 40, 26, 41, 42, 43, 31, 44, 45, 46, 58,
                                        57, 32, 33, 24, 27, 39, 28, 30, 55, 25, 53, 29, 52};

static std::array<quint8, 256> asLabelled()
{
    std::array<quint8, 256> table{};
    std::iota(table.begin(), table.end(), quint8(0));
    return table;
}

XMeantKeys::XMeantKeys() : m_table(std::make_shared<const Table>(asLabelled())) {}

/// Shortcuts follow the letters, wherever the layout has them. A sign that stands in a letter's place gets the place
/// that the letter has left.
template<typename SymbolOf>
static void followLetters(std::array<quint8, 256> &table, SymbolOf symbolOf)
{
    QHash<quint8, quint8> pressed; // the key to press, by the key that is meant
    for (int xKey = 9; xKey < 256; ++xKey) {
        const xcb_keysym_t symbol = symbolOf(xKey);
        if (symbol >= 'a' && symbol <= 'z' && !pressed.contains(letterKeys[symbol - 'a']))
            pressed.insert(letterKeys[symbol - 'a'], quint8(xKey));
    }
    if (pressed.size() < std::ssize(letterKeys)) // not a Latin layout
        return;
    for (const auto [meant, xKey] : pressed.asKeyValueRange())
        table[xKey] = meant;
    const QList<quint8> letters = pressed.values();
    for (const quint8 place : letterKeys) {
        if (letters.contains(place))
            continue;
        quint8 free = place;
        while (pressed.contains(free))
            free = pressed.value(free);
        table[place] = free;
    }
}

void XMeantKeys::read(const XConnection &x)
{
    const xcb_setup_t &setup = *xcb_get_setup(x.xcb());
    const int count = setup.max_keycode - setup.min_keycode + 1;
    const auto map =
        x.reply(xcb_get_keyboard_mapping_reply, xcb_get_keyboard_mapping(x.xcb(), setup.min_keycode, quint8(count)));
    const auto symbolOf = [&](int xKey) {
        const int index = xKey - setup.min_keycode;
        return map && index >= 0 && index < count
            ? xcb_get_keyboard_mapping_keysyms(map.get())[index * map->keysyms_per_keycode]
            : xcb_keysym_t(XCB_NO_SYMBOL);
    };
    Table table = asLabelled();
    followLetters(table, symbolOf);
    for (int xKey = 0; xKey < 256; ++xKey) {
        const auto *key = std::ranges::find(ordinaryKeys, symbolOf(xKey), &std::pair<xcb_keysym_t, quint8>::first);
        if (key != std::end(ordinaryKeys))
            table[size_t(xKey)] = key->second;
    }
    m_table = std::make_shared<const Table>(table);
}

quint8 XMeantKeys::pressed(quint8 meant) const
{
    const auto table = m_table.load();
    const auto *key = (*table)[meant] == meant ? table->end() : std::ranges::find(*table, meant);
    return key == table->end() ? meant : quint8(key - table->begin());
}

QList<quint8> XMeantKeys::allPressed(quint8 meant) const
{
    const auto table = m_table.load();
    QList<quint8> keys;
    for (size_t xKey = 1; xKey < table->size(); ++xKey)
        if ((*table)[xKey] == meant)
            keys << quint8(xKey);
    return keys;
}
