/*
 * Sends changes of name, avatar, birth date and email to the service, updates the local user once
 * they are taken, and has the account deleted. Work that needs nothing of the page is in free
 * functions, so it can go on after the page has closed; the member coroutines check a Turn from
 * `m_life` before they emit or touch members. Answers pass through isTaken(), which decides
 * whether they still count and reports a failure.
 */
#include "profile_editing.h"

#include "l10n/texts.h"
#include "picture_choice.h"
#include "providers/account/auth_provider.h"
#include "providers/account/logout_service.h"
#include "providers/account/profile_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "screens/media/editor/circle_crop_dialog.h"
#include "services/media/media_file_cache.h"
#include "utils/background.h"
#include "utils/dead_media_urls.h"
#include "utils/media_key.h"
#include "widgets/pages/navigator.h"
#include "widgets/pictures/recent_pictures.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int shortestName = 2;

// Says why, where the service hasn't.
bool isTaken(const Errand &errand, bool hasAnswer)
{
    // An errand that no longer counts ends in silence, even if the request failed.
    if (!errand.counts())
        return false;
    if (!hasAnswer)
        errand.complain(errand.providers().profile.error());
    return hasAnswer;
}

QCoro::Task<> sendAvatar(Errand errand, QString path, QPointer<RecentPictures> pictures)
{
    SessionProviders &all = errand.providers();
    // Read before changeUser() replaces it, as the old address is needed to find the old picture
    // in the cache.
    const QString before = all.auth.user() ? all.auth.user()->fullAvatarUrl() : QString();
    const QString avatar = co_await all.profile.uploadAvatar(path);
    if (!isTaken(errand, !avatar.isEmpty()))
        co_return;
    errand.changeUser([&](User &user) { user.avatar = avatar; });
    inBackground(all.chat.list().loadChats());
    errand.say(errand.texts().get<"avatarUpdated">());
    if (before.isEmpty())
        co_return;
    // If the new avatar has the same key as the old one, the cached file would still answer for
    // it. So that file goes first, and then the pictures are renewed. With a different key there
    // is nothing stale to renew.
    const QStringList keys{mediaKeyOf(before)};
    co_await all.media.removeKeys(keys);
    const QString now = DeadMediaUrls::avatarUrl(avatar);
    if (pictures && mediaKeyOf(now) == keys.first())        // the service keeps it under the same name
        pictures->renew(now);
}

QCoro::Task<> removeAvatar(Errand errand)
{
    const bool isDeleted = co_await errand.providers().profile.deleteAvatar();
    if (isTaken(errand, isDeleted))
        errand.changeUser([](User &user) { user.avatar.clear(); });
}

QCoro::Task<> sendBirthDate(Errand errand, QDate date)
{
    const std::optional<User> answer = co_await errand.providers().profile.updateBirthDate(date);
    if (!isTaken(errand, answer.has_value()))
        co_return;
    errand.changeUser([&](User &user) {
        user.birthDate = answer->birthDate;
        user.birthDateSet = answer->birthDateSet;
        user.isAdult = answer->isAdult;
    });
    errand.say(errand.texts().get<"birthDateUpdated">());
}

QCoro::Task<> sendEmailCode(Errand errand, QString code)
{
    const std::optional<User> answer = co_await errand.providers().profile.confirmEmailChange(code);
    if (!isTaken(errand, answer.has_value()))
        co_return;
    errand.changeUser([&](User &user) { user.email = answer->email; });
    errand.say(errand.texts().get<"emailUpdated">());
}

QCoro::Task<> endAccount(Errand errand)
{
    try {
        co_await errand.providers().logout.deleteAccountAndEndSession();
    } catch (const std::exception &) {
        // The task runs in the background with nobody to catch for it, so a failure becomes a
        // message here.
        errand.complainOf(std::current_exception());
    }
}

} // namespace

void ProfileEditing::classBegin()
{
    m_profile = &engineObject<SessionProviders>(qmlEngine(this))->profile;
    // isBusy() reads the provider, so the provider's signal has to be passed on for QML to read
    // the property again.
    connect(m_profile, &ProfileProvider::changed, this, &ProfileEditing::changed);
}

bool ProfileEditing::isBusy() const
{
    return m_profile->isLoading();
}

void ProfileEditing::saveName(const QString &text)
{
    const Errand errand(qmlEngine(this));
    // " A " has one character after trimming and is refused; "Al" has two and goes on.
    if (text.trimmed().size() < shortestName)
        errand.say(errand.texts().get<"nameTooShort">());
    else
        inBackground(rename(text.trimmed()));
}

QCoro::Task<> ProfileEditing::rename(QString name)
{
    const Errand errand(qmlEngine(this));
    const Turn page = m_life.current();
    // After this await the page may be gone: `errand` then gives the provider in place of
    // `m_profile`, and `page` is asked before the signal.
    const std::optional<User> answer = co_await m_profile->updateName(name);
    if (!errand.counts())
        co_return;
    const QString error = answer ? QString() : u" error="_s + errand.providers().profile.error();
    DebugLogService::general(u"profile rename: sent \"%1\", server answered \"%2\""_s.arg(name, answer ? answer->name : u"null"_s) + error);
    if (!isTaken(errand, answer.has_value()))
        co_return;
    // The user gets the name as the service returned it, which may differ from the one sent.
    errand.changeUser([&](User &user) { user.name = answer->name; });
    errand.say(errand.texts().get<"nameUpdated">());
    if (page.isCurrent())
        emit nameSaved(name);
}

void ProfileEditing::pickAvatar()
{
    // Tests and sets in one step, so a second call while a picture is being chosen does nothing.
    if (!std::exchange(m_isChoosing, true))
        inBackground(changeAvatar());
}

QCoro::Task<> ProfileEditing::changeAvatar()
{
    QQmlEngine *engine = qmlEngine(this);
    const Errand errand(engine);
    const Turn page = m_life.current();
    const QString path = co_await chooseAndCutPicture(errand, page, *engineObject<Navigator>(engine), &CircleCropDialog::show);
    // Made before the check below, so that the cut file is deleted also when the page has ended.
    // It lasts until sendAvatar() has been awaited.
    const PassingFile cut(path);
    if (!page.isCurrent())
        co_return;
    // Cleared before the upload, so another picture can be chosen while this one is being sent.
    m_isChoosing = false;
    const QPointer<RecentPictures> pictures = engineObject<RecentPictures>(engine);
    if (!cut.path.isEmpty() && errand.counts())
        co_await sendAvatar(errand, cut.path, pictures);
}

void ProfileEditing::deleteAvatar()
{
    inBackground(removeAvatar(Errand(qmlEngine(this))));
}

void ProfileEditing::saveBirthDate(const QString &date)
{
    inBackground(sendBirthDate(Errand(qmlEngine(this)), QDate::fromString(date, Qt::ISODate)));
}

void ProfileEditing::requestEmailChange(const QString &email, const QString &password)
{
    // The password goes as it was typed, since spaces can be part of it.
    inBackground(askForEmailCode(email.trimmed(), password));
}

QCoro::Task<> ProfileEditing::askForEmailCode(QString email, QString password)
{
    const Errand errand(qmlEngine(this));
    const Turn page = m_life.current();
    const bool isSent = co_await m_profile->requestEmailChange(email, password);
    if (isTaken(errand, isSent) && page.isCurrent())
        emit emailCodeSent();
}

void ProfileEditing::confirmEmailChange(const QString &code)
{
    inBackground(sendEmailCode(Errand(qmlEngine(this)), code.trimmed()));
}

void ProfileEditing::deleteAccount()
{
    // Taken before the pages are popped, as this object may go with its page; what follows needs
    // the engine alone.
    QQmlEngine *engine = qmlEngine(this);
    engineObject<Navigator>(engine)->popToFirst();
    inBackground(endAccount(Errand(engine)));
}
