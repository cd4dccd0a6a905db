#pragma once

#include <QObject>
#include <QUrl>

#include <array>
#include <optional>

/// Whose subscription is metered.
namespace QuotaProviders {
Q_NAMESPACE

enum class QuotaProvider { Codex, Cursor, Grok, Claude };
Q_ENUM_NS(QuotaProvider)

inline constexpr std::array allCases{QuotaProvider::Codex, QuotaProvider::Cursor, QuotaProvider::Grok,
                                     QuotaProvider::Claude};

QString rawValue(QuotaProvider provider);
std::optional<QuotaProvider> fromRawValue(QStringView word);

QString displayName(QuotaProvider provider);
/// Caption and page of the button to sign in again.
QString reauthLabel(QuotaProvider provider);
QUrl reauthURL(QuotaProvider provider);
/// Whether signing in again may mend it.
bool isAuthError(const QString &error);

} // namespace QuotaProviders

using QuotaProviders::QuotaProvider;
