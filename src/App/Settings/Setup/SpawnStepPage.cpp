/*
 * Runs the launch check through the coordinator, which holds the recipe, the progress and the
 * result. A launch and its verification are separate: `isResultGood` tells only that something was
 * spawned.
 */
#include "App/Settings/Setup/SpawnStepPage.h"

using namespace Qt::StringLiterals;

QString SpawnStepPage::appName() const
{
    return m_onboarding.spawnRecipe().appName;
}

QString SpawnStepPage::command() const
{
    return m_onboarding.spawnRecipe().command;
}

QString SpawnStepPage::explanation() const
{
    if (m_onboarding.spawnRecipe().isIDE)
        return u"Opens the app. Run the command yourself in its terminal, then check the output."_s;
    return u"Launches a terminal command. Check the output yourself. Echo pong checks the shell only, not the brain."_s;
}

QString SpawnStepPage::result() const
{
    return m_onboarding.lastSpawnDetail();
}

bool SpawnStepPage::isResultGood() const
{
    return m_onboarding.hasSpawned();
}

bool SpawnStepPage::isSpawning() const
{
    return m_onboarding.isSpawning();
}

bool SpawnStepPage::isVerified() const
{
    return m_onboarding.spawnVerified();
}

void SpawnStepPage::run()
{
    m_onboarding.spawnTest();
}

void SpawnStepPage::confirm()
{
    // Rests on the user's word alone, since the page doesn't read the output of the command.
    m_onboarding.setSpawnVerified(true);
}

#include "moc_SpawnStepPage.cpp"
