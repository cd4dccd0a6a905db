/*
 * Keeps a merged list of built-in and custom avatar models, and leaves imports and removals to
 * CompanionState. The list is rebuilt when the custom avatars change, so the methods that import
 * or remove do not refresh it themselves. Files come in by dialog or by drop, and both ways end in
 * importCustomAvatar.
 */
#include "App/Settings/Companion/AvatarModelPage.h"

#include "App/AppState.h"
#include "App/Companion/CompanionState.h"
#include "Platform/Facilities/FileChooser.h"
#include "Settings/AvatarSettings.h"

using namespace Qt::StringLiterals;

AvatarModelPage::AvatarModelPage(AppState &app) : SettingsPage(app)
{
    // The built-in models are captured once; the custom ones are read afresh at each rebuild.
    const auto list = [this, builtins = BrillhavenSettings::avatarModels()] {
        m_models.clear();
        for (const auto &entry : AvatarModelCatalog::entries(builtins, m_app.companion()->customAvatars()))
            m_models << SettingsChoice{entry.id, entry.label};
        Q_EMIT changed();
    };
    connect(app.companion(), &CompanionState::customAvatarsChanged, this, list);
    list();
}

QList<SettingsChoice> AvatarModelPage::models() const
{
    return m_models;
}

QList<SettingsChoice> AvatarModelPage::credits() const
{
    QList<SettingsChoice> lines;
    for (const auto &credit : AvatarModelCatalog::credits())
        lines << SettingsChoice{credit.id, credit.modelName + ": "_L1 + credit.authors, credit.licenseSummary};
    return lines;
}

bool AvatarModelPage::isImported(const QString &id) const
{
    return AvatarModelCatalog::isImported(id);
}

void AvatarModelPage::remove(const QString &id)
{
    // Listed ids carry a prefix that the avatar's own id lacks, so it is put in front before
    // comparing. An id without a match removes nothing.
    for (const CustomAvatar &avatar : m_app.companion()->customAvatars()) {
        if (AvatarModelCatalog::customPrefix + avatar.id == id)
            return m_app.companion()->removeCustomAvatar(avatar);
    }
}

void AvatarModelPage::pickFile()
{
    // The settings may be closed by the time a file is chosen.
    CompanionState *companion = m_app.companion();
    FileChooser::open({u"Choose a VRM avatar (.vrm, up to 64 MB)"_s, u"Import"_s, {u"*.vrm"_s, u"*.VRM"_s}}, companion,
                      [companion](const QString &path) { companion->importCustomAvatar(path); });
}

bool AvatarModelPage::handleDrop(const QList<QUrl> &urls)
{
    if (urls.isEmpty())
        return false;
    // A URL that is not a local file gives an empty path, so it ends in the message and not in an
    // import.
    const QString path = urls.first().toLocalFile();
    if (path.endsWith(".vrm"_L1, Qt::CaseInsensitive))
        m_app.companion()->importCustomAvatar(path);
    else
        m_app.companion()->setCustomAvatarImportMessage(u"Choose a .vrm file."_s);
    return true;
}

#include "moc_AvatarModelPage.cpp"
