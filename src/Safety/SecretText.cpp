#include "Safety/SecretText.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Safety/SecretMarks.h"

#include <algorithm>

using namespace Qt::StringLiterals;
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

/// What services begin their keys with, so that they are known for keys.
static const Expression keys[] = {
    Expression(uR"(AGE-SECRET-KEY-1[A-Z0-9]{20,})"),
    Expression(uR"(sk-ant-[A-Za-z0-9_\-]{8,})"),
    Expression(uR"((?:sk|rk)_(?:live|test)_[A-Za-z0-9]{8,})"),
    Expression(uR"(sk-[A-Za-z0-9_\-]{16,})"),
    Expression(uR"(github_pat_[A-Za-z0-9_]{8,})"),
    Expression(uR"(gh[pousr]_[A-Za-z0-9]{8,})"),
    Expression(uR"(nvapi-[A-Za-z0-9_\-]{8,})"),
    Expression(uR"(xai-[A-Za-z0-9]{8,})"),
    Expression(uR"(\bSG\.[A-Za-z0-9_\-]{16,}\.[A-Za-z0-9_\-]{16,})"),
    Expression(uR"(hooks\.slack\.com/services/[A-Za-z0-9/]{16,})"),
    Expression(uR"(api/webhooks/\K\d+/[A-Za-z0-9_\-]{40,})"),
    Expression(uR"(A[KS]IA[A-Z0-9]{16})"),
    Expression(uR"(AIza[A-Za-z0-9_\-]{20,})"),
    Expression(uR"(xox[abeoprs][.\-][A-Za-z0-9.\-]{8,})"),
    Expression(uR"((?<!\d)\d{8,10}:[A-Za-z0-9_\-]{30,}\b)"),
    Expression(uR"(eyJ[A-Za-z0-9_\-]{8,}\.[A-Za-z0-9_\-]{8,}\.[A-Za-z0-9_\-]{8,})"),
    Expression(uR"(\b[xyzt]prv[A-Za-z0-9]{80,})"),
    Expression(uR"(\b[5KL][1-9A-HJ-NP-Za-km-z]{50,51}\b)"),
    Expression(uR"(\bEAA[A-Za-z0-9]{60,})"),
    Expression(uR"(\b[MNO][A-Za-z0-9]{22,28}\.[A-Za-z0-9_\-]{6}\.[A-Za-z0-9_\-]{27,})"),
    Expression(uR"(\b[A-Za-z0-9]{14}\.atlasv1\.[A-Za-z0-9_\-]{40,})"),
    Expression(uR"(\b1//0[A-Za-z0-9_\-]{30,})"),
    Expression(uR"(\$(?:apr1|1|2[abxy]|5|6|7|y|argon2\w+|scrypt)\$[^\s:"']{20,})"),
    // These may begin a name in somebody's code too, where no letter stands between two digits far apart.
    Expression(
        uR"(\b(?:GOCSPX|glpat|glptt|glrt|gldt|glsoat|glft|dop_v1|doo_v1|dor_v1|shpat|shpss|shpca|shppa|pypi|npm|hf|gsk|r8|dckr_pat|dckr_oat)"
        uR"(|sntrys|sntryu|lin_api|whsec|sq0atp|sq0csp|xapp|hvs|hvb|dp\.[ps]t|ntn|secret|figd|pplx|tvly|sbp|pscale_(?:tkn|pw|oauth))"
        uR"(|PMAK|glsa|glc|lsv2_[ps][tk]|fw|rnd|xkeysib|phx|sgp|nfp|rubygems|pul|csk|tfp|CCIPAT|shippo_live|ya29|key|sk|sl|re)[-_.])"
        uR"((?=[A-Za-z_\-]*[0-9][0-9_\-]*[A-Za-z][A-Za-z_\-]*[0-9])(?![a-z]+[_\-])[A-Za-z0-9_\-]{20,})"),
    Expression(
        uR"(\b(?:dapi(?=[0-9a-f]{32})|ATATT3|ATCTT3|ATBB|AKCp8|NRAK-(?=[A-Z0-9]{27}\b)|ops_eyJ|oy2(?=[a-z0-9]{43}\b)|SK(?=[0-9a-f]{32}\b))[A-Za-z0-9_\-=]{20,})"),
};

/// Passwords have no form of their own, so they go by what they are called: what stands in quotes, a word with digits, or
/// all the rest of a line of settings, unless a service's key would stand there, which has digits. Code that only hands one
/// on stays. The first group stays as well. Without the limits a text that repeats one of the names would be read to its
/// end each time.
static const Expression namedSecrets[] = {
    Expression(
        uR"((?im)(?<![\w.\-])((self\.|this\.|(?<=@))?+[\w.\-]*(?:passw(?:or)?d|passwort|kennwort|contraseña|mot de passe|senha|пароль|密码|passphrase|secret)"
        uR"(|(?:secret|shared|pre-?shared|encryption|master)[_\-]?key(?:[_\-]?base)?|((?:api|access|private|account|signing)[_\-]?key|(?:auth|access)_?token)))"
        uR"((["']\])?+["']?\h*(?::\h*str(?:ing)?\h*=|=>|:=|:-|=|:(?!-))\h*(?:[|>][+\-]?\v\h+|\v\h+(?=["'`]))?["'`]?)(?!\[redacted)(?:)"
        uR"((?<=["'`])(?!\$\{|\{\{|<|(?:string|password|passwort|required|nullable|hashed)["'`|]|(?-i:\p{Lu}\p{Ll}+["'`]))[^\s"'`]{6,}(?=["'`])|)"
        uR"((?<!["'`])(?=[^\s"'`(){}\[\],;]{0,64}[0-9])(?=[^\s"'`(){}\[\],;]{0,64}[a-z])[^\s"'`(){}\[\],;<>$.]{8,4000}+(?![\w.(\[])|)"
        uR"((?(2)(*F))(?(3)(*F))(?(4)(*F))(?<!["'`])(?!(?:str|string|text|number|none|null|true|false|undefined|buffer|required|optional)\b|\w*(?:passw|secret|key|token)))"
        uR"([^\s"'`#;,(){}\[\]<>$.]{6,4000}+$))"),
    // In capitals a variable of the environment, whose value may have blanks.
    Expression(
        uR"((?m)\b((?:[A-Z0-9_]*(?:PASSWORD|PASSWD|PASSPHRASE|_PASS|_PWD|_PW)|PASS|PW)=(["']))(?!\$)[^"'\v]{4,}(?=\2))"),
    // Several words on a line of settings, but no sentence about a password.
    Expression(
        uR"((?im)(^\h*(?:[\w.\-]*[_.\-])?(?:password|passphrase|psk)\h*[:=]\h*["']?)(?!\[redacted)(?!string\b|null\b|true\b|false\b))"
        uR"((?!.{0,200}\b(?:your|enter|the|an?|must|is|are|has|have|be|for|of|to|in|with|not|or|and|new|old|invalid|wrong|required|optional)\b))"
        uR"([^\s"'`#(){}\[\],;<>$|=]+(?:\h[^\s"'`#(){}\[\],;<>$|=]+){1,11}(?=["']?\h*$))"),
    // One word that is all the rest of a line of settings, and no variable or call.
    Expression(
        uR"((?im)(^\h*(?:export\h+|-\h+)?[\w.\-]*(?:passw(?:or)?d|passwort|kennwort|passphrase|secret|api[_\-]?key)\h*[:=]\h*))"
        uR"((?!["'`$<{|*&=]|\[redacted|[a-z_]\w*+(?:\.[a-z_]\w*+)*+(?:[(\[;,]|\h*$)))"
        uR"((?=\S{0,64}[0-9!@#%?~^])\S{6,4000}+(?<![;,({\\])(?=\h*$))"),
    Expression(
        uR"((?im)(^\h*(?!(?-i:PASS:))(?:[\w.\-]*[_.\-])?(?:pass|pwd)\h*[:=]\h*)(?!["'`$<{|*&=/~]|\[redacted|[a-z_]\w*+(?:\.[a-z_]\w*+)*+(?:[(\[;,]|\h*$)))"
        uR"((?=\S{0,64}[0-9])(?=\S{0,64}[a-z])\S{8,4000}+(?<![;,({\\])(?=\h*$))"),
    Expression(
        uR"((?m)(\b(?:[A-Z0-9_]*(?:PASSWORD|PASSWD|PASSPHRASE|_PASS|_PWD|_PW)(?:=|:\h+(?=\S+\h*$))|(?:PASS|PW|ansible_\w+_pass)=)))"
        uR"((?![$\[&*|]|(?:null|none|true|false)(?!\S)|(?<!=)(?:[a-z]\w*\.[a-z]|\w*[Pp]ass))[^\s"'`<>(){};,]{4,}(?!\())"),
    Expression(uR"((?i)(passw(?:or)?d\(\h*["'`])(?![$%{])[^\s"'`]{6,}(?=["'`]\h*\)))"),
    Expression(
        uR"((\s--(?:[\w\-]*password|passwd|passphrase|requirepass|api-key|secret)[=\h]\h*["']?)(?![$"'<{\[\-])(?=[^\s"']{0,64}[0-9])[^\s"']{6,})"),
    // What counts where a variable of this name is missing, or is given to it by a call.
    Expression(
        uR"((?i)((?:passw(?:or)?d|secret(?:_key)?|api[_\-]?key|token)["']?\h*[\])]?\h*(?:\|\||\?\?|\bor\b|(?<=\))\h*\{)\h*["'`]))"
        uR"((?=[^\s"'`]{0,64}[0-9])[^\s"'`$<]{6,}(?=["'`]))"),
    Expression(
        uR"((?i)(\(\h*["'][\w.\-]*(?:passw(?:or)?d|secret(?:_key)?|api[_\-]?key|token)["']\h*,\h*(?:default\h*=\h*)?["']))"
        uR"((?=[^\s"']{0,64}[0-9])[^\s"'$<]{6,}(?=["']))"),
    // Name and value as a pair, as Kubernetes and Terraform have them.
    Expression(
        uR"((?i)(\bname["']?\h*:\h*["']?[\w.\-]*(?:passw(?:or)?d|passphrase|secret|api[_\-]?key|token|_pass)["']?\h*,?\s*["']?value["']?\h*:\h*["']?))"
        uR"((?![$<{\[|>&*]|(?:true|false|null)\b|[\w.]*(?:passw|secret|token))[^\s"',}]{4,})"),
    Expression(
        uR"((?i)(\bvariable\h+"[\w\-]*(?:passw(?:or)?d|secret|api_?key|token)["]\h*\{[^{}]{0,400}?\bdefault\h*=\h*")[^"\v$]{4,}(?="))"),
    // Given by their place only.
    Expression(
        uR"((?i)(\b(?:auth\h*=\h*|\w*BasicAuth|login|smtp\.auth)\(\h*["'][^"'\v]{1,80}["']\h*,\h*["'])[^\s"'$<{%]{6,}(?=["']\h*\)))"),
    Expression(uR"((?i)(\buser["']?\h*:[^,:\v]{1,200},\s*["']?pass["']?\h*:\h*["'])[^"'\v$]{4,}(?=["']))"),
    Expression(
        uR"((?i)(\b(?:getConnection|mysqli(?:_connect)?|PDO|Sequelize)\((?:\h*(?:"[^"\v]*"|'[^'\v]*'|[\w$.]+)\h*,){2}\h*["'])[^\s"'$<{%]{4,}(?=["']))"),
    Expression(
        uR"((\becho\h+(?:-n\h+)?["']?(?:[\w.\-]+:)?)[^\s"'$:|]{4,}(?=["']?\h*\|\h*(?:sudo\h+-S|(?:sudo\h+)?chpasswd|docker\h+login)\b))"),
    Expression(uR"((?m)(^\h*(?:#\h*)?(?:requirepass|masterauth)\h+["']?)[^\s"'<]{4,}(?=["']?\h*$))"),
    Expression(uR"((?i)(\$\{[\w.\-]*(?:passw(?:or)?d|secret|api[_\-]?key|token):[\-=]?)(?![\-=?+$])[^\s{}]{4,}(?=\}))"),
    Expression(uR"((?i)([;&?"']\h*(?:password|pwd)\h*=\h*)(?!\[redacted)[^\s;&"'{}$<%]{4,}(?=[;&"']))"),
    Expression(
        uR"((?i)(\h(?:password|pwd)=)(?!\[redacted)[^\s,;&"'(){}$<%]{4,}(?=\h+(?:dbname|host|port|user|sslmode)=))"),
    Expression(uR"((?i)(\b(?:password|identified\h+(?:with\h+\S+\h+)?by)\h+')[^\s'%:?${}]{4,}(?='))"),
    Expression(uR"((?i)(\bpass(?:word|phrase|code)\h+`)(?=[^\s`]{0,64}[0-9])[^\s`]{6,}(?=`))"),
    Expression(
        uR"((?i)(\bpass(?:(?:word|phrase|code)\h+is|wort\h+(?:ist|lautet)|wor[dt]\h*(?::\*\*|\*\*|\|)):?\h+["'`]?)(?=[^\s"'`]{0,64}[0-9])[^\s"'`]{6,})"),
    // Names that also have harmless values: only a long word of letters and digits counts.
    Expression(
        uR"((?i)(?<![\w.\-])(?!(?-i:PASS:))((?:[\w.\-]*(?:[_.\-]|(?-i:[a-z0-9](?=[A-Z]))))?(?:pass|pwd|psk|token|_auth|jwt|credentials?)["']?\h*(?:=>|:=|:-|=|:(?!-))\h*["'`]?)(?!/\w+/))"
        uR"((?=[^\s"'`(){}\[\],;<>$.&]{0,64}[0-9])(?=[^\s"'`(){}\[\],;<>$.&]{0,64}[a-z])[^\s"'`(){}\[\],;<>$.&]{10,4000}+(?![\w.(\[]))"),
    Expression(
        uR"((?i)(<([\w.\-]*(?:passw(?:or)?d|passphrase|secret|apikey|token))\b[^<>]*>)(?!\$\{)[^<>\v]{4,}(?=</\2>))"),
    Expression(uR"((?i)(\b(?:key|name)="[^"]*(?:passw(?:or)?d|secret|apikey|token)["]\h+value=")[^"\v]{4,}(?="))"),
    Expression(uR"((?i)(\b[a-z][a-z0-9+]{1,20}://[^\s:@/]{0,80}:)[^\s:@/$<{]{3,}(?=@))"),
    Expression(uR"((?i)(\bhttps?://)(?=[a-z_\-]{0,64}[0-9])[a-z0-9_\-]{20,}(?=@))"),
    Expression(uR"((["'`][\w.\-]{1,80}:)[^\s"'`@/$<{%]{3,}(?=@(?:tcp|unix)\())"),
    Expression(uR"((?i)([?&](?:sig|signature|x-amz-signature|token|key)=)[A-Za-z0-9%_\-+/]{24,})"),
    Expression(uR"((?i)(\bauthorization["']?\h*[:=]\h*["']?(?:bearer|basic|token)\h+)[A-Za-z0-9._~+/=\-]{8,})"),
    Expression(uR"((?im)((?<![\w\-])(?:x-)?(?:api-key|auth-token):\h*)[^\s"']{8,})"),
    Expression(uR"((?im)((?:^|["'])(?:set-)?cookie:\h*[^=\s]+=)[^"'\v]{8,})"),
    // As programs of the command line take them.
    Expression(uR"((\blogin\s+\S+\s+password\h+)(?![{$%<])\S{4,})"),
    Expression(uR"((\blogin\b[^|;&\v]*\s(?:-p|--password)[=\h]\h*["']?)[^\s"']{4,})"),
    Expression(uR"((\s-(?:store|key|srcstore|deststore)pass\h+["']?)[^\s"']{4,})"),
    Expression(uR"(("auth"\h*:\h*")[A-Za-z0-9+/=]{12,}(?="))"),
    Expression(uR"((?m)(^[\w.*\-]+:(?:\d{2,5}|\*):[^:\s]+:[^:\s]+:)\S{4,}$)"),
    Expression(uR"((\bcurl\b[^|;&\v]*\s(?:-u|--user)\h*["']?[^\s:"']+:)[^\s"']{4,})"),
    Expression(uR"((?m)(^\h*user\h*=\h*"[^":\s]+:)[^"\v]{4,}(?="))"),
    Expression(uR"((\b(?:sshpass\h+-p\h*|(?:mysql|mariadb)\w*\b[^|;&\v]*[\s"']-p)["']?)(?![$"']|\d+:\d)[^\s"']{4,})"),
    // Twelve words or more open a wallet.
    Expression(
        uR"((?i)((?:seed|recovery|mnemonic)(?:[_ ]?(?:phrase|words?))?["']?\h*[:=]\h*["']?)(?:[a-z]{3,8}[ ,]+){11,23}[a-z]{3,8})"),
};

using SecretMarks::Blanking;

static void hide(QString &text, const QRegularExpression &secret, const Blanking &blankOf)
{
    static const Expression blanked(uR"(\A\[redacted(?:-[0-9a-f]{6})?\]\z)"); // by an expression before this one
    QString shown;
    qsizetype end = 0;
    for (auto matches = secret.globalMatch(text); matches.hasNext();) {
        const auto match = matches.next();
        const qsizetype start = std::max(match.capturedStart(), match.capturedEnd(1));
        const QString found = text.sliced(start, match.capturedEnd() - start);
        shown += text.sliced(end, start - end) + (found.contains(blanked) ? found : blankOf(found));
        end = match.capturedEnd();
    }
    if (end > 0)
        text = shown + text.sliced(end);
}

/// Kubernetes keeps each under a name of its own, in letters that look like any word.
static void hideSecretObjects(QString &text, const Blanking &blankOf)
{
    static const Expression object(uR"((?ms)^kind:\h*["']?Secret\b)");
    static const Expression data(uR"((?m)^(?:stringData|data):\h*(?:\v\h+.*)+)");
    static const Expression value(uR"((?m)(^\h+[\w.\-]+:\h+)\S.*$)");
    if (!text.contains(object))
        return;
    for (auto found = data->match(text); found.hasMatch();) {
        QString shown = found.captured();
        hide(shown, value, blankOf);
        const qsizetype end = found.capturedStart() + shown.size();
        text.replace(found.capturedStart(), found.capturedLength(), shown);
        found = data->match(text, end);
    }
}

static QString hidden(QString text, const Blanking &blankOf)
{
    // Half a surrogate pair would make every expression fail, and the secrets beside it pass.
    if (!text.isValidUtf16())
        text = QString::fromUtf8(text.toUtf8());
    for (const Expression &keyFile : keyFiles)
        hide(text, keyFile, blankOf);
    for (const Expression &key : keys)
        hide(text, key, blankOf);
    hideSecretObjects(text, blankOf);
    for (const Expression &named : namedSecrets)
        hide(text, named, blankOf);
    return SecretMarks::withoutLearned(text, blankOf);
}

QString SecretText::redacted(QString text)
{
    return hidden(std::move(text), [](const QString &) { return blank.toString(); });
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

QString SecretText::firstMark(const QString &text)
{
    static const Expression mark(uR"(\[redacted-[0-9a-f]{6}\])");
    return mark->match(text).captured();
}

std::optional<QString> SecretText::restored(const QString &text, const QString &original)
{
    QList<std::pair<QString, QString>> secrets; // the last first, since it may hold others' marks
    const QString old = u'\n' + original;
    const QString shown = hidden(old, [&secrets](const QString &secret) {
        secrets.prepend({SecretMarks::of(secret), secret});
        return secrets.first().first;
    });
    // Without its mark it is a word of the text, unless a secret stands there.
    static const Expression upToBlank(uR"((?m)^.*?\[redacted(?=\]))");
    for (auto found = upToBlank->globalMatch(text); found.hasNext();) {
        const QString start = u'\n' + found.next().captured();
        if (shown.contains(start + u'-') && !old.contains(start + u']'))
            return std::nullopt;
    }
    QString whole = text;
    for (const auto &[mark, secret] : std::as_const(secrets))
        whole.replace(mark, secret);
    static const Expression almostMark(uR"((?i)redacted\W{0,2}[0-9a-f]{6}\b)"); // as "[REDACTED-3F2A9C]"
    if (const QString unknown = almostMark->match(whole).captured(); !unknown.isEmpty() && !old.contains(unknown))
        return std::nullopt;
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
