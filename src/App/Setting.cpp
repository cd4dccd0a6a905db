/*
 * Reads and writes settings by their key; with nothing stored, a truth setting gives its default
 * and a text setting an empty text.
 */
#include "App/Setting.h"

#include "App/BrillhavenSettings.h"

using namespace BrillhavenSettings;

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
    return liveStore().text(key).value_or(QString());
}

void TextSetting::set(const QString &value) const
{
    persist(value, key);
}
