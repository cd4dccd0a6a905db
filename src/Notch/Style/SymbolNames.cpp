/*
 * Translates the program's symbol names into the ligatures that a symbol font turns into glyphs,
 * and tells how much to enlarge some of them. Every method reads the same constant table, so a new
 * symbol needs just one new entry there. An unknown name does no harm beyond a warning: it yields
 * an empty ligature and an enlargement of 1.
 */
#include "Notch/Style/SymbolNames.h"

#include <QMap>
#include <QQmlInfo>

namespace {

// An entry that gives only a ligature keeps the enlargement of 1, and so does the default value
// that a failed lookup returns.
struct Glyph
{
    QStringView ligature;
    double enlargement = 1; ///< above 1 for glyphs that the font draws much smaller than the rest
};

// Built once, at the first call. Keys and ligatures are views that own no text, which works
// because they point to string literals that last as long as the program. An entry made from a
// temporary string would dangle.
const QMap<QStringView, Glyph> &glyphs()
{
    // clang-format off
    static const QMap<QStringView, Glyph> table{
        {u"airplane", {u"flight"}},
        {u"arrow.clockwise", {u"refresh"}},
        {u"arrow.down.circle.fill", {u"download_for_offline"}},
        {u"arrow.right", {u"arrow_forward"}},
        {u"arrow.triangle.branch", {u"call_split"}},
        {u"arrow.turn.down.right", {u"subdirectory_arrow_right"}},
        {u"arrow.up", {u"arrow_upward"}},
        {u"brain.head.profile", {u"psychology"}},
        {u"bubble.left.and.bubble.right", {u"forum"}},
        {u"calendar", {u"calendar_today"}},
        {u"checkmark", {u"check"}},
        {u"checkmark.circle", {u"check_circle_outline"}},
        {u"checkmark.circle.fill", {u"check_circle"}},
        {u"chevron.down", {u"expand_more", 1.35}},
        {u"chevron.left", {u"chevron_left", 1.35}},
        {u"chevron.right", {u"chevron_right", 1.35}},
        {u"chevron.up", {u"expand_less", 1.35}},
        {u"circle", {u"radio_button_unchecked"}},
        {u"circle.inset.filled", {u"radio_button_checked"}},
        {u"clock", {u"schedule"}},
        {u"clock.arrow.circlepath", {u"history"}},
        {u"clock.arrow.down.circle", {u"update"}},
        {u"doc.on.doc", {u"content_copy"}},
        {u"ellipsis.bubble", {u"sms"}},
        {u"envelope.badge.fill", {u"mark_email_unread"}},
        {u"exclamationmark.circle.fill", {u"error"}},
        {u"exclamationmark.triangle", {u"warning_amber"}},
        {u"exclamationmark.triangle.fill", {u"warning"}},
        {u"eye.slash", {u"visibility_off"}},
        {u"gearshape", {u"settings"}},
        {u"hand.raised.fill", {u"front_hand"}},
        {u"hourglass", {u"hourglass_empty"}},
        {u"info.circle", {u"info_outline"}},
        {u"info.circle.fill", {u"info"}},
        {u"keyboard", {u"keyboard"}},
        {u"lock.open", {u"lock_open"}},
        {u"macwindow", {u"web_asset"}},
        {u"mic.fill", {u"mic"}},
        {u"person.crop.rectangle", {u"portrait"}},
        {u"person.crop.square", {u"account_box"}},
        {u"person.fill", {u"person"}},
        {u"person.slash", {u"person_off"}},
        {u"photo", {u"image"}},
        {u"play.fill", {u"play_arrow", 1.3}},
        {u"plus", {u"add"}},
        {u"slider.horizontal.3", {u"tune"}},
        {u"speaker.slash.fill", {u"volume_off"}},
        {u"speaker.wave.2.fill", {u"volume_up"}},
        {u"square.and.pencil", {u"edit_note"}},
        {u"square.stack.3d.up", {u"layers"}},
        {u"stop.fill", {u"stop", 1.3}},
        {u"timer", {u"timer"}},
        {u"trash", {u"delete_outline"}},
        {u"waveform", {u"graphic_eq"}},
        {u"xmark", {u"close", 1.1}},
    };
    // clang-format on
    return table;
}

} // namespace

QStringList SymbolNames::all()
{
    QStringList names;
    // A QMap hands out its keys in sorted order, so the list starts with "airplane" and ends with
    // "xmark", whatever the order in the table.
    for (const QStringView name : glyphs().keys())
        names << name.toString();
    return names;
}

QString SymbolNames::ligature(const QString &name) const
{
    // An empty name means no symbol and passes silently. The warning needs the QML object, which
    // is why this method is not static like the others.
    if (!name.isEmpty() && !glyphs().contains(name))
        qmlWarning(this) << "no symbol is named " << name;
    return glyphs().value(name).ligature.toString();
}

double SymbolNames::enlargement(const QString &name)
{
    // "chevron.down" gives 1.35 and "airplane" 1. An unknown name gives 1 without a warning, as
    // ligature() already reports it.
    return glyphs().value(name).enlargement;
}

#include "moc_SymbolNames.cpp"
