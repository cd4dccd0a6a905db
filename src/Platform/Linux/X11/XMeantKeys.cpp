#include "Platform/Linux/X11/XMeantKeys.h"

#include <algorithm>
#include <numeric>

/// The symbols with the keys that have them on an ordinary keyboard. AltGr is not among them: it is an Option key by its
/// place alone.
static constexpr std::pair<xcb_keysym_t, quint8> ordinaryKeys[] = {
    {0xff1b, 9},   {0xffe5, 66}, {0xffe1, 50},  {0xffe2, 62},  {0xffe3, 37},
    {0xffe4, 105}, {0xffe9, 64}, {0xffea, 108}, {0xffeb, 133}, {0xffec, 134},
};

static std::array<quint8, 256> asLabelled()
{
    std::array<quint8, 256> table{};
    std::iota(table.begin(), table.end(), quint8(0));
    return table;
}

XMeantKeys::XMeantKeys() : m_table(std::make_shared<const Table>(asLabelled())) {}

void XMeantKeys::read(const XConnection &x)
{
    const xcb_setup_t &setup = *xcb_get_setup(x.xcb());
    const int count = setup.max_keycode - setup.min_keycode + 1;
    const auto map =
        x.reply(xcb_get_keyboard_mapping_reply, xcb_get_keyboard_mapping(x.xcb(), setup.min_keycode, quint8(count)));
    Table table = asLabelled();
    for (int index = 0; map && index < count; ++index) {
        const xcb_keysym_t symbol = xcb_get_keyboard_mapping_keysyms(map.get())[index * map->keysyms_per_keycode];
        const auto *key = std::ranges::find(ordinaryKeys, symbol, &std::pair<xcb_keysym_t, quint8>::first);
        if (key != std::end(ordinaryKeys))
            table[size_t(setup.min_keycode + index)] = key->second;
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
