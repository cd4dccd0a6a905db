#include "Voice/Credentials/QuennetKeyStore.h"

#include "Platform/Text.h"
#include "Voice/Credentials/KeyFile.h"

using namespace Qt::StringLiterals;

static constexpr KeyFile keyFile{u"QUENNET_API_KEY", u"quennet.env"};

std::optional<QString> QuennetKeyStore::apiKey()
{
    return keyFile.key();
}

QString QuennetKeyStore::displayLabel()
{
    const auto key = apiKey();
    return key ? u"Quennet key saved (%1)"_s.arg(KeyFile::masked(*key)) : u"No Quennet key — Continue uses recency"_s;
}

CredentialOutcome QuennetKeyStore::saveAPIKey(const QString &typed)
{
    const QString key = KeyFile::pasted(typed);
    if (key.isEmpty())
        return CredentialFailure{u"Quennet API key was empty."_s};
    if (Text::count(key) < 13 || !KeyFile::isOneWord(key))
        return CredentialFailure{u"That does not look like a Quennet API key."_s};
    if (!keyFile.save(key))
        return CredentialFailure{u"Could not save the Quennet API key."_s};
    return u"Quennet / Dravo key saved (%1). Continue can rank with Keystep."_s.arg(KeyFile::masked(key));
}

bool QuennetKeyStore::clearAPIKey()
{
    return keyFile.clear();
}
