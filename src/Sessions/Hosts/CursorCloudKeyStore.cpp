/*
 * Finds, saves and removes the Cursor API key. A key in the environment goes before the one in the
 * file, and each call of apiKey() looks at both anew. saveAPIKey() tests the typed key and writes
 * the file in a form that parseEnvFile() reads back.
 */
#include "Sessions/Hosts/CursorCloudKeyStore.h"

#include "Platform/Expression.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"
#include "Voice/Credentials/KeyFile.h"

using namespace Qt::StringLiterals;

static constexpr KeyFile keyFile{u"CURSOR_API_KEY", u"cursor-cloud.env"};
static constexpr auto assignment = "CURSOR_API_KEY="_L1;
static constexpr qsizetype shortestKey = 16;

static std::optional<QString> readEnvFile()
{
    // A file that cannot be read counts as an empty one, and so gives no key.
    const auto text = Text::fromUtf8(Files::read(keyFile.path()).value_or(QByteArray()));
    return text ? CursorCloudKeyStore::parseEnvFile(*text) : std::nullopt;
}

static bool writeEnvFile(const QString &key)
{
    // The first line starts with "#", which parseEnvFile() passes over on its way to the
    // assignment.
    const QString content = u"# Brillhaven — Cursor Cloud Agents user API key (do not commit)\n"_s + assignment + key;
    return bool(Files::replace(keyFile.path(), content.toUtf8(), Files::Readers::OwnerOnly));
}

std::optional<QString> CursorCloudKeyStore::parseEnvFile(const QString &text)
{
    static const Expression lineBreak(uR"(\R)");
    for (const QString &piece : text.split(lineBreak)) {
        const QString line = piece.trimmed();
        if (line.startsWith(assignment)) {
            QString value = line.sliced(assignment.size()).trimmed();
            // The length test keeps a lone quote, which is both first and last character, from
            // being sliced to a negative length.
            if (value.size() >= 2 && value.startsWith(u'"') && value.endsWith(u'"'))
                value = value.sliced(1, value.size() - 2);
            // The first assignment ends the search even if it is empty, and a key on a bare line
            // counts only if it comes earlier.
            return value.isEmpty() ? std::nullopt : std::optional(value);
        }
        if (!line.startsWith(u'#') && Text::count(line) >= shortestKey)
            return line;
    }
    return std::nullopt;
}

QUrl CursorCloudKeyStore::dashboardURL()
{
    return QUrl(u"https://cursor.com/dashboard/api?section=user-keys#user-api-keys"_s);
}

std::optional<QString> CursorCloudKeyStore::apiKey()
{
    // While the environment has a key, saving another one does not change the result.
    const auto key = keyFile.keyFromEnvironment();
    return key ? key : readEnvFile();
}

QString CursorCloudKeyStore::displayLabel()
{
    const auto key = apiKey();
    return key ? u"Cursor API key saved (%1)"_s.arg(KeyFile::masked(*key))
               : u"No Cursor API key — cloud agents stay off the island"_s;
}

CredentialOutcome CursorCloudKeyStore::saveAPIKey(const QString &typed)
{
    const QString key = KeyFile::pasted(typed);
    if (key.isEmpty())
        return CredentialFailure{u"Cursor API key was empty."_s};
    // It must be one word because the file is read line by line, and a line break would cut the
    // key short.
    if (Text::count(key) < shortestKey || !KeyFile::isOneWord(key))
        return CredentialFailure{u"That does not look like a Cursor user API key."_s};
    if (!writeEnvFile(key))
        return CredentialFailure{u"Could not save the Cursor API key."_s};
    return u"Cursor API key saved (%1). Cloud agents can appear on the island."_s.arg(KeyFile::masked(key));
}

bool CursorCloudKeyStore::clearAPIKey()
{
    return keyFile.clear();
}
