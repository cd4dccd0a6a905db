#include "Safety/SecretText.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Safety/NamedSecrets.h"
#include "Safety/SecretMarks.h"

#include <QHash>

#include <algorithm>
#include <mutex>

using namespace Qt::StringLiterals;
using SecretMarks::Blanking;
using SecretText::blank;

/// Private keys, whole. Their end may lie beyond what was read. "\K" in place of a lookbehind: that would be tried at every
/// character, and take 30 times as long as all the others.
static const Expression keyFiles[] = {
    Expression(
        uR"((?s)-----BEGIN [A-Z0-9 ]*PRIVATE KEY(?: BLOCK)?-----(?:.*?-----END [A-Z0-9 ]*PRIVATE KEY(?: BLOCK)?-----|[A-Za-z0-9+/=\s]*))"),
    // The end of one whose beginning stands on the page before.
    Expression(
        uR"((?m)(?:^[-+ ]?\h*+[A-Za-z0-9+/=]{16,}+\h*+\v++)++(?:[-+ ]?\h*+-----END [A-Z0-9 ]*PRIVATE KEY(?: BLOCK)?-----|(*SKIP)(*F)))"),
    Expression(uR"((?s)---- BEGIN SSH2 ENCRYPTED PRIVATE KEY ----.*?(?:---- END SSH2 ENCRYPTED PRIVATE KEY ----|\z))"),
    Expression(uR"(Private-Lines: \K\d+\s+[A-Za-z0-9+/=\s]*(?=Private-MAC|\z))"),
    Expression(uR"(encrypted secret key\n\K[A-Za-z0-9+/=]+)"),
};

/// What services begin their keys with, so that they are known for keys. The short ones count within no word, as "task-force",
/// but right behind "\n" in a quoted text.
static const Expression keys[] = {
    Expression(uR"(AGE-SECRET-KEY-1[A-Z0-9]{20,})"),
    Expression(uR"((?<!(?<!\\)\w)sk-ant-[A-Za-z0-9_\-]{8,})"),
    Expression(uR"((?<!(?<!\\)\w)(?:sk|rk)_(?:live|test)_[A-Za-z0-9]{8,})"),
    Expression(uR"(github_pat_[A-Za-z0-9_]{8,})"),
    Expression(uR"((?<!(?<!\\)\w)gh[pousr]_[A-Za-z0-9]{8,})"),
    Expression(uR"(nvapi-[A-Za-z0-9_\-]{8,})"),
    Expression(uR"(\bSG\.[A-Za-z0-9_\-]{16,}\.[A-Za-z0-9_\-]{16,})"),
    Expression(uR"(hooks\.slack\.com/services/[A-Za-z0-9/]{16,})"),
    Expression(uR"(api/webhooks/\K\d+/[A-Za-z0-9_\-]{40,})"),
    Expression(uR"(A[KS]IA[A-Z0-9]{16})"),
    Expression(uR"(AIza[A-Za-z0-9_\-]{20,})"),
    Expression(uR"(xox[abeoprs][.\-][A-Za-z0-9.\-]{8,})"),
    Expression(uR"(eyJ[A-Za-z0-9_\-]{8,}\.[A-Za-z0-9_\-]{8,}\.[A-Za-z0-9_\-]{8,})"),
    Expression(uR"(\b[xyzt]prv[A-Za-z0-9]{80,})"),
    Expression(uR"(\b[5KL][1-9A-HJ-NP-Za-km-z]{50,51}\b)"),
    Expression(uR"(\bEAA[A-Za-z0-9]{60,})"),
    Expression(uR"(\b[MNO][A-Za-z0-9]{22,28}\.[A-Za-z0-9_\-]{6}\.[A-Za-z0-9_\-]{27,})"),
    Expression(uR"(\b[A-Za-z0-9]{14}\.atlasv1\.[A-Za-z0-9_\-]{40,})"),
    Expression(uR"(\b1//0[A-Za-z0-9_\-]{30,})"),
    Expression(uR"(\$(?:apr1|1|2[abxy]|5|6|7|y|argon2\w+|scrypt)\$[^\s:"']{20,})"),
};

/// These may also begin a name, as of a branch: "sk-2026-05-12-login-page".
static const Expression keysOrNames[] = {
    Expression(uR"((?<!(?<!\\)\w)sk-[A-Za-z0-9_\-]{16,})"),
    Expression(uR"((?<!(?<!\\)\w)xai-[A-Za-z0-9]{8,})"),
    Expression(uR"((?<!\d)\d{8,10}:[A-Za-z0-9_\-]{30,}\b)"),
    Expression(
        uR"(\b(?:GOCSPX-|gl(?:pat|ptt|rt|dt|soat|ft)-|do[opr]_v1_|shp(?:at|ss|ca|pa)_|pypi-|npm_|hf_|gsk_|dckr_[po]at_|sntry[su]_|lin_api_)"
        uR"(|whsec_|sq0(?:atp|csp)-|xapp-|hv[sb]\.|dp\.[ps]t\.|ntn_|figd_|pplx-|tvly-|sbp_|pscale_(?:tkn|pw|oauth)_|PMAK-|glsa_|glc_)"
        uR"(|lsv2_[ps][tk]_|xkeysib-|rubygems_|CCIPAT_|shippo_live_|ya29\.)[A-Za-z0-9_\-]{20,})"),
    // In code, no letter stands between two digits far apart.
    Expression(uR"(\b(?:r8|fw|rnd|phx|sgp|nfp|pul|csk|tfp|secret|key|sk|sl|re)[-_.])"
               uR"((?=[A-Za-z_\-]*[0-9][0-9_\-]*[A-Za-z][A-Za-z_\-]*[0-9])[A-Za-z0-9_\-]{20,})"),
    Expression(
        uR"(\b(?:dapi(?=[0-9a-f]{32})|ATATT3|ATCTT3|ATBB|AKCp8|NRAK-(?=[A-Z0-9]{27}\b)|ops_eyJ|oy2(?=[a-z0-9]{43}\b)|SK(?=[0-9a-f]{32}\b))[A-Za-z0-9_\-=]{20,})"),
};

/// Made of words, numbers and short commits. A key is one long mixture.
static bool isName(const QString &found)
{
    static const Expression name(
        uR"(\A(?:(?:[A-Z]?[a-z]{0,16}\d{0,8}|[A-Z]{2,10}\d{0,8}|[a-z0-9]{1,10})(?:[-_.:]+|\z))++\z)");
    return found.contains(name);
}

static QString keysHidden(QString text, const Blanking &blankOf)
{
    // Half a surrogate pair would make every expression fail, and the secrets beside it pass.
    if (!text.isValidUtf16())
        text = QString::fromUtf8(text.toUtf8());
    for (const Expression &keyFile : keyFiles)
        SecretMarks::put(text, keyFile, blankOf);
    for (const Expression &key : keys)
        SecretMarks::put(text, key, blankOf);
    const Blanking blankOfKey = [&](const QString &found) { return isName(found) ? found : blankOf(found); };
    for (const Expression &key : keysOrNames)
        SecretMarks::put(text, key, blankOfKey);
    return text;
}

static QString hidden(QString text, const Blanking &blankOf)
{
    text = keysHidden(std::move(text), blankOf);
    return SecretMarks::withoutLearned(NamedSecrets::hidden(std::move(text), blankOf), blankOf);
}

static QString sameBlank(const QString & /*secret*/)
{
    return blank.toString();
}

QString SecretText::redacted(QString text)
{
    return hidden(std::move(text), sameBlank);
}

QString SecretText::withoutKeys(QString text)
{
    return keysHidden(std::move(text), sameBlank);
}

QString SecretText::redactedBeginning(const QString &text, qsizetype characters)
{
    constexpr qsizetype longestSecret = 8000; // one that is cut would no longer be known
    return Text::first(redacted(text.first(std::min(text.size(), characters + longestSecret))), characters);
}

QString SecretText::marked(QString text)
{
    return hidden(std::move(text), SecretMarks::of);
}

static const Expression mark(uR"(\[redacted-[0-9a-f]{6}\])");

QString SecretText::firstMark(const QString &text)
{
    return mark->match(text).captured();
}

/// With their marks. The last first, since it may hold others' marks.
using HiddenSecrets = QList<std::pair<QString, QString>>;

static QString marked(const QString &text, HiddenSecrets &secrets)
{
    return hidden(text, [&secrets](const QString &secret) {
        secrets.prepend({SecretMarks::of(secret), secret});
        return secrets.first().first;
    });
}

static QString unmarked(QString text, const HiddenSecrets &secrets)
{
    for (const auto &[mark, secret] : secrets)
        text.replace(mark, secret);
    return text;
}

static std::mutex linkGuard;
static QHash<QString, QString> knownLinks; ///< up to their last mark

static const Expression markedLink(uR"(\bhttps?://[^\s<>"'`]{0,2000}\[redacted-[0-9a-f]{6}\])");

QString SecretText::markedWithLinks(const QString &text)
{
    constexpr qsizetype most = 1000;
    HiddenSecrets secrets;
    const QString shown = ::marked(text, secrets);
    const std::scoped_lock lock(linkGuard);
    if (knownLinks.size() > most) // the latest are wanted
        knownLinks.clear();
    for (auto links = markedLink->globalMatch(shown); links.hasNext();) {
        const QString link = links.next().captured(), whole = unmarked(link, secrets);
        if (text.contains(whole)) // no mark that somebody wrote there
            knownLinks.insert(link, whole);
    }
    return shown;
}

std::optional<QString> SecretText::wholeLink(const QString &link)
{
    const QString beginning = markedLink->match(link.trimmed()).captured();
    const std::scoped_lock lock(linkGuard);
    if (!knownLinks.contains(beginning) || !link.trimmed().startsWith(beginning))
        return std::nullopt;
    return knownLinks.value(beginning) + link.trimmed().sliced(beginning.size());
}

std::optional<QString> SecretText::restored(const QString &text, const QString &original)
{
    if (!text.contains("redacted"_L1, Qt::CaseInsensitive))
        return text;
    HiddenSecrets secrets;
    const QString old = u'\n' + original;
    ::marked(old, secrets);
    const QString whole = unmarked(text, secrets);
    static const Expression almostMark(uR"((?i)redacted\W{0,2}[0-9a-f]{6}\b)"); // as "[REDACTED-3F2A9C]"
    if (const QString unknown = almostMark->match(whole).captured(); !unknown.isEmpty() && !old.contains(unknown))
        return std::nullopt;
    if (whole == text) // no secret was put back
        return whole;
    const auto areHidden = [&] { // also from the next who reads the file
        const QString shownThen = marked(whole);
        return std::ranges::all_of(
            secrets, [&](const auto &secret) { return shownThen.count(secret.first) >= text.count(secret.first); });
    };
    if (areHidden())
        return whole;
    for (const auto &[mark, secret] : std::as_const(secrets))
        SecretMarks::learn(text, mark, secret.size());
    return areHidden() ? std::optional(whole) : std::nullopt;
}

static QHash<QString, int> marksIn(const QString &text)
{
    QHash<QString, int> marks;
    for (auto found = mark->globalMatch(text); found.hasNext();)
        ++marks[found.next().captured()];
    return marks;
}

QStringList SecretText::lost(const QString &text, const QString &original)
{
    constexpr qsizetype most = 12, longestLine = 120;
    const QString old = marked(u'\n' + original);
    const auto before = marksIn(old);
    if (before.isEmpty())
        return {};
    const auto now = marksIn(marked(u'\n' + text));
    QStringList places;
    for (auto found = mark->globalMatch(old); found.hasNext() && places.size() < most;) {
        const auto match = found.next();
        if (now.value(match.captured()) >= before.value(match.captured()))
            continue;
        const qsizetype near = std::min(match.capturedEnd(), longestLine);
        if (const QString place = old.sliced(match.capturedEnd() - near, near).section(u'\n', -1).trimmed();
            !places.contains(place))
            places << place;
    }
    return places;
}
