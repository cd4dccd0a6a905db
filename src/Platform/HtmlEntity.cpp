/*
 * Turns entities into the characters they stand for. `decoded` finds them in a text and hands each
 * to `character`, which tries two tables of names and then the numeric form. Whatever it can't
 * resolve comes back as it was, so no text is lost.
 */
#include "Platform/HtmlEntity.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

QString HtmlEntity::character(const QString &entity)
{
    // The place in this list is the offset from U+00A0: "copy" is at 9, which gives U+00A9. A name
    // added, dropped or moved would shift all that follow.
    static const QStringList fromNoBreakSpace =
        u"nbsp iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg plusmn sup2 "
        "sup3 acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest Agrave Aacute Acirc "
        "Atilde Auml Aring AElig Ccedil Egrave Eacute Ecirc Euml Igrave Iacute Icirc Iuml ETH Ntilde Ograve "
        "Oacute Ocirc Otilde Ouml times Oslash Ugrave Uacute Ucirc Uuml Yacute THORN szlig agrave aacute "
        "acirc atilde auml aring aelig ccedil egrave eacute ecirc euml igrave iacute icirc iuml eth ntilde "
        "ograve oacute ocirc otilde ouml divide oslash ugrave uacute ucirc uuml yacute thorn yuml"_s.split(u' ');
    static constexpr std::pair<QStringView, char16_t> others[] = {
        {u"amp", u'&'},       {u"lt", u'<'},        {u"gt", u'>'},      {u"quot", u'"'},  {u"apos", u'\''},
        {u"ndash", u'–'},     {u"mdash", u'—'},     {u"lsquo", u'‘'},   {u"rsquo", u'’'}, {u"sbquo", u'‚'},
        {u"ldquo", u'“'},     {u"rdquo", u'”'},     {u"bdquo", u'„'},   {u"bull", u'•'},  {u"hellip", u'…'},
        {u"euro", u'€'},      {u"trade", u'™'},     {u"rarr", u'→'},    {u"check", u'✓'}, {u"ensp", u'\x2002'},
        {u"emsp", u'\x2003'}, {u"zwnj", u'\x200C'}, {u"zwj", u'\x200D'}};
    // Takes for granted that the first and last characters are "&" and ";". Names are compared
    // with their case, as "Agrave" and "agrave" differ.
    const QString name = entity.mid(1).chopped(1);
    if (const auto *other = std::ranges::find(others, name, &std::pair<QStringView, char16_t>::first);
        other != std::end(others))
        return QChar(other->second);
    if (const qsizetype place = fromNoBreakSpace.indexOf(name); place >= 0)
        return QChar(char16_t(0xA0 + place));
    if (!name.startsWith(u'#'))
        return entity;
    const bool isHex = name.startsWith("#x"_L1, Qt::CaseInsensitive);
    const char32_t code = name.mid(isHex ? 2 : 1).toUInt(nullptr, isHex ? 16 : 10);
    // `toUInt` gives 0 for what it can't read, such as "12ab" without an "x", so that stays as
    // written, like "&#0;" and numbers beyond Unicode. "&#8364;" and "&#x20AC;" both give "€".
    return code > 0 && code <= QChar::LastValidCodePoint ? QString::fromUcs4(&code, 1) : entity;
}

QString HtmlEntity::decoded(const QString &text)
{
    static const Expression entity(uR"(&(?:#x?[0-9A-Fa-f]{1,6}|[A-Za-z]\w{1,7});)");
    QString result;
    qsizetype end = 0;
    // One pass, and results are not looked at again: "&amp;lt;" becomes "&lt;", not "<".
    for (const QRegularExpressionMatch &found : entity->globalMatch(text)) {
        result += text.sliced(end, found.capturedStart() - end) + character(found.captured());
        end = found.capturedEnd();
    }
    return result + text.sliced(end);
}
