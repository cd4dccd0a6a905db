#include "Dictation/Text/DictationAppProfile.h"

#include "Platform/Text.h"

/// Stand-in: the switches for formatting come with the text pipeline.
static DictationAppProfile of(DictationAppProfile::Kind kind)
{
    DictationAppProfile profile;
    profile.kind = kind;
    return profile;
}

DictationAppProfile DictationAppProfile::profile(const QString &bundleID)
{
    const QString identifier = bundleID.toLower();
    const auto has = [&](std::initializer_list<QStringView> words) { return Text::containsAny(identifier, words); };
    if (has({u"terminal", u"iterm", u"kitty", u"alacritty", u"warp", u"ghostty", u"wezterm", u"cmux", u"tabby"}))
        return of(Kind::Shell);
    if (has({u"slack", u"discord", u"telegram", u"messages", u"whatsapp", u"signal", u"tinyspeck", u"imessage",
             u"element"})
        || (has({u"teams"}) && has({u"chat"})))
        return of(Kind::Chat);
    if (has({u"mail", u"outlook", u"spark", u"airmail", u"mimestream", u"superhuman"}))
        return of(Kind::Email);
    if (has({u"pages", u"word", u"docs.google", u"notion", u"bear", u"ulysses", u"iawriter", u"craft"}))
        return of(Kind::Prose);
    if (has({u"cursor", u"code", u"xcode", u"sublime", u"jetbrains", u"zed", u"nova", u"textmate", u"vim", u"emacs"}))
        return of(Kind::Code);
    return of(Kind::Prose);
}
