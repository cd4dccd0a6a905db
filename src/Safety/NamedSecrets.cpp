#include "Safety/NamedSecrets.h"

#include "Platform/Expression.h"

#include <QHash>
#include <QSet>

#include <algorithm>
#include <optional>

using namespace Qt::StringLiterals;
using SecretMarks::Blanking;

/// Behind one that isn't "sure" may stand much else. That of a meeting's link stays: a brain must be able to open it.
static const Expression secretName(uR"((?ix)
    (?<sure> passw(?:or)?[dt] | passphrase | kennwort | contraseña | mot\ de\ passe | senha | пароль | 密码
           | (?<! existing | existing[_\-] ) secret | identified\h+(?:with\h+\S+\h+)?by(?=\h+['"]) | (?-i: _PASS | _PWD | _PW )(?![A-Z]) )
    | (?: (?<![a-z]) | (?-i: (?<=[a-z0-9])(?=[A-Z]) ) )
      (?: (?<short> (?! (?-i: PASS | PSK ): ) (?: pass | (?<![?&]) pwd? | psk ) ) | token | jwt | credentials? | salt
        | (?: api | app | auth | access | private | account | signing | shared | master | encryption ) [_\-]? key | client-key-data )
      (?![a-z]) )");

/// From there on, what stands for its value.
static const Expression secretValue(uR"((?imx)
    (?(DEFINE) (?<end> (?: [_\-]?key )? (?: [_\-]?(?:base|string) )? [_\-]?\d* (?!\w) ["'`*]* )
               (?<word> [^\s"'`,;&|(){}\[\]<>\#] (?: [^\s"'`,;&|(){}\[\]<>]{1,1000}+ | &(?![\w.\-]+=) ){0,3}+ | <[^<>\v]*> | \[[^\[\]\v]*\] ) )
    (?: # password: "…", ['password'] = '…', password: str = "…", process.env.PASSWORD || '…', PASSWORD '…'
        (?&end) [\])}"']* \h* (?: :\h*[\w.]++(?:\h*\|\h*\w+)?\h*= | => | :?={1,3} | :[\-=?]?\**+ | \|\| | \?\? | (?<=[)\]])\h*or\b | (?<=\h) )
        \h* (?:\v\h+)? [bfru]{0,2} (?<quote>["'`]) \K [^"'`\v]++ (?= \g{quote} (?!\h*\{) )
      | # SecretStr("…"), setPassword("…")
        \w{0,20} \(\h* (?<inCall>["'`]) \K [^"'`\v]++ (?=\g{inCall}\h*\))
      | # PASSWORD=…, also among others; ${PASSWORD:-…}
        (?&end) (?: = | :[\-=] ) \K (?&word) (?= [\s;&"'`|}] | ,\S | \z )
      | # password = … …, several words
        (?&end) \h* (?: :?= | : )\**+ \h+ (?: [|>][+\-]?\v\h+ )? \K (?&word) (?: (?=["']) | (?:\h(?&word)){0,11} (?= \h*(?:\h\#.*)? $ ) )
      | # password: …, to the end of the line, but no call
        (?&end) \h* (?: = | : ) \h* \K (?! \( | [a-z_]\w*+ (?:(?:\.|->|::)[a-z_]\w*+)*+ [(\[{;,&|)] ) [^\s"'`\#][^\s"'`]{0,1000}+ (?<![;,({\\]) (?=\h*$)
      | # The password is …
        (?&end) \h+ (?:is|ist|lautet) :?\h+ \K (?=\S*\d) (?&word)
      | # X-Api-Key …, a long mixture
        (?&end) \h+ \K (?= [^\s\d]*+ \d [^\sa-z]*+ [a-z] [^\s\d]*+ \d ) (?= \S*?[a-z\d]{12} ) [\w+/=\-]{16,}+ (?= ;?\h*$ )
      | # name: DB_PASSWORD, and its value in the next line or attribute
        (?&end) ,?\s* ["']?value["']?\h*[:=]\h* ["']? \K (?&word)
      | # <password>…</password>
        (?:\h[^<>]{0,300}+)? > \K [^<>\v]++ (?= </[^<>]*(?:pass|secret|token|key) )
    ))");

/// Values that are known for a secret by their place only.
static const Expression placed[] = {
    // As programs of the command line take them.
    Expression(
        uR"((?i)(\s--?[\w\-]*(?:password|passwd|passphrase|pass|secret|token|api-key)\h+["']?)(?!(?:options?|flags?|arguments?|is|and|or|to|for|in|can|must)\b)[^\s"'\-]\S*\b)"),
    Expression(uR"((?m)(^\h*(?:#\h*)?(?:requirepass|masterauth)\h+["']?)[^\s"']+)"),
    Expression(uR"((\blogin\s+(?!and\b|or\b)\S+\s+password\h+)\S+)"),
    Expression(
        uR"((\b(?:sshpass\b.*?\s-p|(?:mysql|mariadb)\w*\b[^|;&\v]*\s-p(?=\S)|login\b[^|;&\v]*\s-p|redis-cli\b[^|;&\v]*\s-a)"
        uR"(|zip\b[^|;&\v]*\s-P|7z\w?\b[^|;&\v]*\s-p|openssl\b[^|;&\v]*\s-(?:k\b|pass\w*\h+pass:)|ssh-keygen\b[^|;&\v]*\s-N)\h*["']?)[^\s"']+)"),
    Expression(uR"((\bcurl\b[^|;&\v]*\s(?:-u|--user)\h*["']?[^\s:"']+:)[^\s"']+)"),
    Expression(
        uR"((\becho\h+(?:-n\h+)?["']?(?:[\w.\-]+:)?)[^\s"':|]+(?=["']?\h*\|\h*(?:sudo\h+-S|(?:sudo\h+)?chpasswd|docker\h+login)\b))"),
    // The last argument, as in getenv("DB_PASSWORD", "…") and put("password", "…").
    Expression(
        uR"((?i)(\(\h*["'][\w.#\-]*(?:passw(?:or)?d|pass|secret(?:_key)?|api[_\-]?key|(?:auth|secure|logged_in|nonce)_(?:key|salt))["'])"
        uR"(\h*,\h*(?:default\h*=\h*)?["'])[^"'\v]+(?=["']\h*\)))"),
    Expression(
        uR"((?i)(\b(?:auth\h*=\h*|\w*BasicAuth|login|smtp\.auth|getConnection|mysqli(?:_connect)?|PDO|Sequelize)\()"
        uR"((?:\h*(?:"[^"\v]*"|'[^'\v]*'|[\w$.]+)\h*,){1,2}\h*["'])[^\s"']+(?=["']))"),
    // In addresses, files of passwords and headers.
    Expression(uR"((?i)(\b[a-z][a-z0-9+]{1,20}://[^\s:@/]{0,80}:)[^\s:@/]+(?=@))"),
    Expression(uR"((?i)(\bhttps?://)(?=[a-z_\-]{0,64}[0-9])[a-z0-9_\-]{20,}(?=@))"),
    Expression(uR"((["'`][\w.\-]{1,80}:)[^\s"'`@/]+(?=@(?:tcp|unix)\())"),
    Expression(uR"((?m)(^[\w.*\-]+:(?:\d{2,5}|\*):[^:\s]+:[^:\s]+:)\S{4,}$)"),
    Expression(uR"((?i)([?&](?:sig|signature|x-amz-signature|token|key)=)[A-Za-z0-9%_\-+/]{24,})"),
    Expression(
        uR"((?i)(\bauthorization["']?(?:\h*[:=]\h*["'`]?|,?\h*["'`])(?:bearer|basic|token)\h+)[A-Za-z0-9._~+/=\-]{8,})"),
    Expression(uR"((?im)((?:^|["'])(?:set-)?cookie:\h*[^=\s]+=)[^"'\v]{8,})"),
    Expression(uR"(("auth"\h*:\h*")[A-Za-z0-9+/=]{12,}(?="))"),
    // Twelve words or more open a wallet.
    Expression(
        uR"((?i)((?:seed|recovery|mnemonic)(?:[_ ]?(?:phrase|words?))?["']?\h*[:=]\h*["']?)(?:[a-z]{3,8}[ ,]+){11,23}[a-z]{3,8})"),
};

/// Sections that are about a secret, and what is one within them.
static const struct
{
    Expression section, value;
} sections[] = {
    // Kubernetes keeps each under a name of its own, and prints them before the kind.
    {Expression(uR"((?mx)(?(DEFINE) (?<begin> \h* (?: -\h+ )? ) )
                     ^ (?: (?&begin) data: .*+ (?: \v++ (?! --- | \h*-\h | (?&begin) (?: kind | data ): ) .*+ )*+ \v++ )?
                     (?&begin) kind: \h* ["']? Secret\b (?s:.*?) (?= ^--- | ^\h*-\h+(?:apiVersion|data|kind|metadata): | \z ))"),
     Expression(uR"((?m)(^\h+(?!(?:name|namespace|type|creationTimestamp|resourceVersion|uid):)[\w.\-]+:\h+)\S.*$)")},
    {Expression(uR"((?i)\bvariable\h+"[\w\-]*(?:passw(?:or)?d|secret|api_?key|token)["]\h*\{[^{}]*)"),
     Expression(uR"((\bdefault\h*=\h*")[^"\v]+)")},
    {Expression(
         uR"((?m)^\h*resource\h+"\w*secret\w*".*+(?:\v++(?!\}|\h*(?:data|resource)\b).*+)*+\v++\h*data\h*=\h*\{\K[^{}]++)"),
     Expression(uR"((=\h*")[^"\v]+)")},
    {Expression(uR"((?i)["']?\b(?:jwt|auth\w*)["']?\h*[:=]\h*\{[^{}]{0,1000})"),
     Expression(uR"((?i)(\bkey["']?\h*[:=]\h*["'])[^"'\v]+)")},
};

/// Names that code sets or takes.
static QSet<QString> variablesOf(const QString &text)
{
    static const Expression variable(
        uR"((?:[(,]\h*|\b(?:let|const|var|for|as)\h+)([A-Za-z_]\w*+)\h*[,):=]|\b([A-Za-z_]\w*+)\h*(?::\h*\w+\h*)?:?=(?!=))");
    QSet<QString> names;
    for (auto found = variable->globalMatch(text); found.hasNext();) {
        const auto name = found.next();
        names << name.captured(name.lastCapturedIndex());
    }
    return names;
}

static bool isNoSecret(const QString &value)
{
    static const Expression harmless(uR"((?ix) \A (?:
          \S{1,2} | \W+ | .*\b(?:your|redacted|x{3,})\b.*
        # a template, a path, an address, a time
        | (?:\$(?!\d)|https?:|<<).* | \{.*\}.* | <.*>.* | \[.*\].* | %(?:\w|.*[%)}]).? | [&*@]+[a-z_.]+
        | ~?/[\w.\-/]*(?:\h.*)? | \#[0-9a-f]+ | \d+(?::\d+)+
        # a word for what belongs there
        | (?:\p{L}+[\s_.:\-]+)*(?:passw(?:or)?[dt]|kennwort|contraseña|mot\ de\ passe|senha|пароль|密码|pwd|secret|token|key|credential)s?(?:[\s_.:\-]+\p{L}+)*[\s:]*
        | (?:true|false|yes|none|null|nil|undefined|required|optional|string|str|text|number|buffer|bytes|any)\b.*
        # the code between two texts
        | \h* (?: ([+,.]) .* \g{-1} | , .* = ) \h* ) \z)");
    static const Expression sentence(
        uR"((?i)\h.*[.:!?…]\z|,\h|\b(?:your|enter|ask|see|the|an?|must|is|are|has|have|be|for|of|to|in|with|not|or|and|new|old|invalid|wrong|at|it)\h)");
    return value.contains(harmless) || value.contains(sentence);
}

/// Whether it is one, as it stands there.
static bool isSecret(const QString &text, const QRegularExpressionMatch &name, const QRegularExpressionMatch &value,
                     std::optional<QSet<QString>> &variables)
{
    static const Expression assignment(uR"([:=>])"), mixed(uR"(\A(?=.*\d)(?=.*[A-Za-z]).{6,})");
    static const Expression key(uR"(\A(?=\D*+\d[^A-Za-z]*+[A-Za-z]\D*+\d)[\w+/=\-]{16,}\.?\z)");
    static const Expression label(uR"(\A\p{Lu}\p{Ll}+(?:\h\p{L}+)*\z)");
    static const Expression ownMember(uR"((?:\bself\.|\bthis\.|@)[\w.]*\z)");
    static const Expression code(uR"((?i)\A!?(?:[a-z_]\w*(?:\.[a-z_]\w*)+|\w*(?:passw|pwd|secret|token|key)\w*)\z)");
    const QString word = value.captured();
    if (isNoSecret(word))
        return false;
    const qsizetype near = std::min<qsizetype>(name.capturedStart(), 40);
    const QString before = text.sliced(name.capturedStart() - near, near);
    const QString between = text.sliced(name.capturedEnd(), value.capturedStart() - name.capturedEnd());
    const bool isQuoted = between.endsWith(u'"') || between.endsWith(u'\'') || between.endsWith(u'`');
    const bool isWanted = name.hasCaptured("sure"_L1) || word.contains(key)
        || (between.contains(assignment) && (word.contains(mixed) || (isQuoted && name.hasCaptured("short"_L1))));
    if (!isWanted)
        return false;
    if (isQuoted) // "weakPassword": "Too weak"
        return !word.contains(label) || before.isEmpty() || !before.back().isLower();
    if (!variables)
        variables = variablesOf(text);
    return !variables->contains(word) && !before.contains(ownMember)
        && !(between.back().isSpace() && word.contains(code));
}

static void hideNamed(QString &text, const Blanking &blankOf)
{
    QString shown;
    qsizetype end = 0;
    std::optional<QSet<QString>> variables;
    for (auto names = secretName->globalMatch(text); names.hasNext();) {
        const auto name = names.next();
        if (name.capturedStart() < end)
            continue;
        const auto value = secretValue->match(text, name.capturedEnd(), QRegularExpression::NormalMatch,
                                              QRegularExpression::AnchorAtOffsetMatchOption
                                                  | QRegularExpression::DontCheckSubjectStringMatchOption);
        if (!value.hasMatch() || !isSecret(text, name, value, variables))
            continue;
        shown += text.sliced(end, value.capturedStart() - end) + blankOf(value.captured());
        end = value.capturedEnd();
    }
    text = shown + text.sliced(end);
}

static void hideInSections(QString &text, const Blanking &blankOf)
{
    for (const auto &[section, value] : sections) {
        SecretMarks::put(text, section, [&](QString found) {
            SecretMarks::put(found, value, blankOf);
            return found;
        });
    }
}

/// Tables, where a secret's name stands far from it.
static const struct
{
    Expression table; ///< with what stands before the name
    char16_t gap;
    QStringView value; ///< behind so many others
} tables[] = {
    {Expression(
         uR"((?i)\binsert\s+into\s[^()]{1,200}\((?<before>[^()]*,)?[^(),]*(?:passw|secret|token)[^()]*\)\s*values\b[^;]*)"),
     u',', uR"((\((?:\s*(?:'[^']*'|[^,'()]+)\s*,){%1}\s*')[^']+)"},
    // In Markdown, and as databases show them.
    {Expression(
         uR"((?im)^(?=.*\R[\h|:+]*-[\h|:+\-]*$)(?<before>.*\|)?[^|\v]*passw(?:or)?ds?[^|\w\v]*(?:\|.*)?\R.*\K(?:\R.*\|.*)++)"),
     u'|', uR"((?m)(^(?:[^|\v]*\|){%1}\h*`?)[^|`\v]*[^|`\s])"},
};

static void hideInTables(QString &text, const Blanking &blankOf)
{
    for (const auto &[table, gap, value] : tables) {
        QString shown;
        qsizetype end = 0;
        QHash<qsizetype, QRegularExpression> values;
        for (auto found = table->globalMatch(text); found.hasNext();) {
            const auto match = found.next();
            const qsizetype columnsBefore = match.capturedView(u"before").count(gap);
            if (!values.contains(columnsBefore))
                values.insert(columnsBefore, Expression::compile(value.toString().arg(columnsBefore)));
            QString rows = match.captured();
            SecretMarks::put(rows, values.value(columnsBefore), blankOf);
            shown += text.sliced(end, match.capturedStart() - end) + rows;
            end = match.capturedEnd();
        }
        if (end > 0)
            text = shown + text.sliced(end);
    }
}

QString NamedSecrets::hidden(QString text, const Blanking &blankOf)
{
    const Blanking blankOfSecret = [&](const QString &found) { return isNoSecret(found) ? found : blankOf(found); };
    hideInSections(text, blankOfSecret);
    hideInTables(text, blankOfSecret);
    hideNamed(text, blankOf);
    for (const Expression &secret : placed)
        SecretMarks::put(text, secret, blankOfSecret);
    return text;
}
