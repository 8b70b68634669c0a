/*
 * Flips the account's switches in the background and puts complaints through an Errand.
 * Searchability, the hidden phone and story pushes each get an OptimisticSwitch made of three
 * functions: read the shown value, show a new one, send it. Blocking of incoming calls goes
 * through its own provider instead.
 */
#include "account_switches.h"

#include "errand.h"
#include "providers/account/auth_provider.h"
#include "providers/account/profile_provider.h"
#include "providers/calls/call_settings_provider.h"
#include "providers/calls/calls.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "services/stories/stories_service.h"
#include "services/transport/api_exception.h"
#include "utils/background.h"

namespace {

using Flag = bool User::*;
using Update = QCoro::Task<std::optional<User>> (ProfileProvider::*)(bool);

QCoro::Task<bool> sendFlag(QPointer<ProfileProvider> profile, Update update, Flag flag, bool isOn)
{
    // The profile must exist here, since the request starts on it; only after the wait may the
    // pointer have become null, which is why the error is read with a check.
    auto request = (profile.data()->*update)(isOn);
    const std::optional<User> user = co_await request;
    if (!user)
        throw ApiException(profile ? profile->error() : QString());
    // The value from the user in the answer counts, not the one that was asked for.
    co_return (*user).*flag;
}

OptimisticSwitch::Ends flagOfUser(QQmlEngine &engine, SessionProviders &all, Flag flag, Update update)
{
    // Reading the flag dereferences the user unchecked, so flip() has to make sure first that
    // there is one.
    return {.shown = [&all, flag] { return (*all.auth.user()).*flag; },
            .show = [&engine, flag](bool isOn) { Errand(&engine).changeUser([=](User &user) { user.*flag = isOn; }); },
            .send = [&all, flag, update](bool isOn) { return sendFlag(&all.profile, update, flag, isOn); }};
}

QCoro::Task<bool> sendStoryPushes(StoriesService &stories, bool isOn)
{
    co_await stories.setStoryPushEnabled(isOn);
    // Nothing is read from the answer, so a call that doesn't throw confirms the value asked for.
    co_return isOn;
}

// The call settings go back by themselves.
QCoro::Task<> flipCalls(Errand errand)
{
    CallSettingsProvider &calls = errand.providers().calls.settings;
    const bool isTaken = co_await calls.toggleIncomingCalls(!calls.settings().incomingCallsDisabled);
    // Keep counts() ahead of refusal(): after the wait the provider may be touched only while the
    // same account is there.
    if (!isTaken && errand.counts() && calls.refusal())
        errand.complainOfSetting(calls.refusal());
}

} // namespace

AccountSwitches::AccountSwitches(QQmlEngine &engine, SessionProviders &all)
    : QObject(&engine), m_engine(engine), m_providers(all),
      m_searchable(flagOfUser(engine, all, &User::isSearchable, &ProfileProvider::updateSearchable)),
      m_phoneHidden(flagOfUser(engine, all, &User::phoneHidden, &ProfileProvider::updatePhoneHidden)),
      m_storyPushes({.shown = [&all] { return all.chatSettings.notifyStories(); },
                     .show = [&all](bool isOn) { all.chatSettings.setNotifyStories(isOn); },
                     .send = [&all](bool isOn) { return sendStoryPushes(all.stories.service, isOn); }})
{
}

void AccountSwitches::flipIncomingCalls()
{
    inBackground(flipCalls(Errand(&m_engine)));
}

void AccountSwitches::flip(OptimisticSwitch &setting)
{
    // The coroutine holds the switch by reference beyond this call, so pass only members, which
    // live as long as this object.
    if (m_providers.auth.user())
        inBackground(Errand::flip(Errand(&m_engine), setting));
}
