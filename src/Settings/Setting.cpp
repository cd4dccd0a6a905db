/*
 * Implements the shapes of a setting. Most read a value of the fitting type from liveStore(), fall
 * back to the default, and write through persist(). Secrets take another path: they live among the
 * platform's secrets, and reading one may move an old copy there, which is why reading takes the
 * same lock as setting.
 */
#include "Settings/Setting.h"

#include "Platform/Platform.h"
#include "Settings/BrillhavenSettings.h"

#include <algorithm>
#include <cmath>

using namespace BrillhavenSettings;

static QString prepared(const QString &text, Trim rule, Trim moment)
{
    return rule == moment || rule == Trim::Always ? text.trimmed() : text;
}

bool TruthSetting::operator()() const
{
    return liveStore().truth(key).value_or(byDefault);
}

void TruthSetting::set(bool value) const
{
    persist(value, key);
}

QString TextSetting::operator()() const
{
    const QString text = prepared(liveStore().text(key).value_or(QString()), trim, Trim::OnRead);
    return text.isEmpty() ? byDefault.toString() : text;
}

void TextSetting::set(const QString &value) const
{
    persist(prepared(value, trim, Trim::OnWrite), key);
}

/// Keeps an old secret that one thread moves from replacing a new one that another sets.
static std::mutex secretGuard;

static void storeSecret(QStringView key, const QString &value)
{
    Platform &platform = Platform::current();
    // The secret reaches its new place before the old copies are removed, so a stop in between
    // leaves a copy too many and not none.
    platform.secrets->set(key.toString(), value);
    persist(std::nullopt, key);
    platform.preferences->standard().set(key, std::nullopt); // the settings were once copied from there
}

QString SecretSetting::operator()() const
{
    const std::scoped_lock lock(secretGuard);
    const Secrets &secrets = *Platform::current().secrets;
    // This is asked before the value is read. The other way round, the secrets could become ready
    // in between, and an outdated empty value would let the old secret replace a newer one.
    const bool isReady = secrets.isReady(); // before that, a newer secret may still turn up
    QString secret = secrets.value(key.toString());
    // The old text counts only where the secrets have none. Until they are ready it is returned
    // but not moved.
    if (const auto old = liveStore().text(key)) {
        if (secret.isEmpty())
            secret = *old;
        if (isReady)
            storeSecret(key, secret);
    }
    return prepared(secret, trim, Trim::OnRead);
}

void SecretSetting::set(const QString &value) const
{
    const std::scoped_lock lock(secretGuard);
    storeSecret(key, prepared(value, trim, Trim::OnWrite));
}

double NumberSetting::operator()() const
{
    const double stored = liveStore().number(key).value_or(byDefault);
    // NaN is caught first because std::clamp would hand it through.
    return std::isnan(stored) ? byDefault : std::clamp(stored, least, most);
}

void NumberSetting::set(double value) const
{
    if (!std::isnan(value))
        persist(std::clamp(value, least, most), key);
}

int WholeSetting::operator()() const
{
    const double stored = liveStore().number(key).value_or(byDefault);
    // Clamping comes before the conversion, since a double beyond the range of int can't be
    // converted with a defined result. With bounds of 1 and 10, 12 reads as 10, but 2.5 as the
    // default. NaN equals nothing, not even itself, and so reads as the default too.
    return stored == std::trunc(stored) ? int(std::clamp<double>(stored, least, most)) : byDefault;
}

void WholeSetting::set(int value) const
{
    persist(qint64(std::clamp(value, least, most)), key);
}
