#include "Voice/Credentials/KeyFile.h"

#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"
#include "Voice/Credentials/CredentialFiles.h"

#include <QFile>

using namespace Qt::StringLiterals;

QString KeyFile::path() const
{
    return Platform::current().folders.dotFolder() + u'/' + fileName.toString();
}

static std::optional<QString> unlessEmpty(const QString &text)
{
    return text.isEmpty() ? std::nullopt : std::optional(text);
}

static QString unquoted(const QString &value)
{
    const bool isQuoted = value.size() >= 2 && value.front() == value.back() && uR"("')"_s.contains(value.front());
    return isQuoted ? value.sliced(1, value.size() - 2) : value;
}

std::optional<QString> KeyFile::key() const
{
    const auto found = keyFromEnvironment();
    return found ? found : savedKey();
}

std::optional<QString> KeyFile::keyFromEnvironment() const
{
    return unlessEmpty(qEnvironmentVariable(variable.toLatin1().constData()).trimmed());
}

std::optional<QString> KeyFile::savedKey() const
{
    const QStringList lines = QString::fromUtf8(CredentialFiles::read(path())).split(u'\n');
    for (const QString &line : lines) {
        const QString name = line.section(u'=', 0, 0).simplified();
        if (name == variable || name == u"export %1"_s.arg(variable))
            return unlessEmpty(unquoted(line.section(u'=', 1).trimmed()));
    }
    return std::nullopt;
}

bool KeyFile::save(const QString &key) const
{
    const QString content = u"# Brillhaven — API key (do not commit)\n%1=%2\n"_s.arg(variable, key);
    const bool isSaved = bool(Files::replace(path(), content.toUtf8(), Files::Readers::OwnerOnly));
    CredentialFiles::reread(path());
    return isSaved;
}

bool KeyFile::clear() const
{
    const bool isGone = QFile::remove(path()) || !QFile::exists(path());
    CredentialFiles::reread(path());
    return isGone;
}

QString KeyFile::pasted(const QString &text)
{
    static const Expression lineBreak(uR"(\h*\R\h*(?=[\w.\-]+["'`;]*\h*(?:\R|\z)))"); // only between parts of a key
    static const Expression name(uR"(\A(?:export\h+)?[A-Z][A-Z0-9_]*(?:KEY|TOKEN)\h*=\h*)"); // "export OPENAI_API_KEY="
    static const Expression quotes(uR"(\A["'`“”‘’]+|["'`“”‘’]+;?\z)");
    return text.trimmed().remove(lineBreak).remove(name).remove(quotes);
}

bool KeyFile::isOneWord(const QString &key)
{
    return std::ranges::none_of(key, [](QChar character) { return character.isSpace(); });
}

QString KeyFile::masked(const QString &key)
{
    return Text::isLongerThan(key, 12) ? Text::first(key, 7) + u'…' + Text::last(key, 4) : u"••••"_s;
}
