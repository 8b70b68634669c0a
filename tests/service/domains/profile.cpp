/*
 * Handles what users change about themselves: name, privacy settings, birth date, avatar, photos
 * and email. The avatar is a path on the user, while photos are a separate list in m_photos whose
 * first entry is the main one; showMain carries that entry over to the avatar. New names and
 * avatar paths are announced to everybody through the hub. An email change waits in m_emails until
 * its code is confirmed.
 */
#include "profile.h"

#include "accounts.h"
#include "service/world/records.h"

using namespace std::chrono_literals;

namespace standin {

Profile::Profile(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("PUT", "/profile", [this](const Call &call) { return change(call); });
    router.add("POST", "/profile/avatar", [this](const Call &call) {
        const QString path = m_world.files->add(Form(call.request).file("avatar"), "avatars").path;
        // An avatar uploaded here does not join the photo list, so the avatar need not be one of
        // the user's photos.
        setAvatar(call.me, path);
        return QJsonObject{{"avatar", path}};
    });
    router.add("DELETE", "/profile/avatar", [this](const Call &call) {
        m_world.user(call.me).avatar.clear();
        return Answer();
    });
    addPhotos(router);
    addEmail(router);
}

Answer Profile::change(const Call &call)
{
    User &user = m_world.user(call.me);
    // A request may hold any subset of the fields. The name is touched only if present, and the
    // fields below use their current value as the default, so absent ones stay as they are.
    if (call.body.contains("name")) {
        const QString name = call.text("name").trimmed();
        if (name.isEmpty())
            throw Refusal::field("name", "The name field is required.");
        user.name = name;
        m_world.hub.toEverybody("user.updated", {{"user_id", user.id}, {"name", name}});
    }
    user.isPhoneHidden = call.body["phone_hidden"].toBool(user.isPhoneHidden);
    user.isSearchable = call.body["is_searchable"].toBool(user.isSearchable);
    // Has to run before the new date is stored.
    checkBirthDate(call.body);
    user.birthDate = call.body["birth_date"].toString(user.birthDate);
    return userRecord(m_world, user, user.id);
}

void Profile::setAvatar(Id user, const QString &path)
{
    m_world.user(user).avatar = path;
    m_world.hub.toEverybody("user.updated", {{"user_id", user}, {"avatar", path}});
}

void Profile::addPhotos(Router &router)
{
    router.add("GET", "/user/photos", [this](const Call &call) { return photos(call.me); });
    router.add("GET", "/users/{user}/photos", [this](const Call &call) { return photos(call.id("user")); });
    router.add("POST", "/user/photos", [this](const Call &call) {
        if (m_photos[call.me].size() >= 5)
            throw Refusal(422, "Можно загрузить не больше 5 фотографий");
        addPhoto(call.me, m_world.files->add(Form(call.request).file("photo"), "photos"));
        // The first photo becomes the avatar at once; later ones go to the end of the list and
        // leave the avatar alone.
        if (m_photos[call.me].size() == 1)
            showMain(call.me);
        // The new photo was appended, so the last record is the one just uploaded.
        return photos(call.me).last().toObject();
    });
    router.add("POST", "/user/photos/{photo}/set-main", [this](const Call &call) {
        // Taking the photo out and putting it in front keeps the others in order: with photos 1,
        // 2, 3, choosing 3 gives 3, 1, 2.
        m_photos[call.me].prepend(takePhoto(call));
        showMain(call.me);
        return Answer();
    });
    router.add("DELETE", "/user/photos/{photo}", [this](const Call &call) {
        const Photo gone = takePhoto(call);
        // Compares paths, since the avatar may be a separate upload, which must survive the
        // deletion of a photo. If it was this photo, the next one in the list takes over, or the
        // avatar is cleared when none is left.
        if (m_world.user(call.me).avatar == gone.path)
            showMain(call.me);
        return Answer();
    });
}

// Removes the photo from the caller's list and returns it by value, so set-main can insert it
// again and deletion can still read its path. Only the caller's own list is searched; another
// user's photo id ends in a 404.
Profile::Photo Profile::takePhoto(const Call &call)
{
    QList<Photo> &own = m_photos[call.me];
    const Id id = call.id("photo");
    const auto found = std::find_if(own.begin(), own.end(), [&](const Photo &photo) { return photo.id == id; });
    if (found == own.end())
        throw Refusal(404, "Photo not found");
    return own.takeAt(found - own.begin());
}

void Profile::showMain(Id user)
{
    const QList<Photo> &own = m_photos[user];
    if (own.isEmpty())
        m_world.user(user).avatar.clear();
    else
        setAvatar(user, own.first().path);
}

QJsonArray Profile::photos(Id user) const
{
    QJsonArray list;
    // Reads with value(), so a user without photos gives an empty array and no entry is created.
    // The growing list supplies sort_order: 0 for the main photo, then 1, 2 and so on.
    for (const Photo &photo : m_photos.value(user))
        list << QJsonObject{{"id", photo.id}, {"path", photo.path}, {"thumbnail", photo.path}, {"sort_order", list.size()}};
    return list;
}

void Profile::addEmail(Router &router)
{
    router.add("POST", "/profile/email/request-change", [this](const Call &call) {
        if (call.text("password") != m_world.user(call.me).password)
            throw Refusal::field("password", "Неверный пароль");
        const QString code = newCode(6);
        m_emails[call.me] = {call.text("new_email"), code};
        m_world.deadlines.after(15min, [=, this, me = call.me] {
            // Only the request that set this timer is removed; a newer one has another code and
            // its own 15 minutes.
            if (m_emails.value(me).second == code)
                m_emails.remove(me);
        });
        m_world.accounts->send({call.text("new_email"), "A new address", code, {}});
        return QJsonObject{{"message", "Код отправлен"}};
    });
    router.add("POST", "/profile/email/confirm", [this](const Call &call) {
        // A copy, so address is still valid after the entry is removed below.
        const auto [address, code] = m_emails.value(call.me);
        // With no pending request the code is empty, and without the first test an empty "code"
        // would match it.
        if (code.isEmpty() || code != call.text("code"))
            throw Refusal::field("code", "Неверный или просроченный код");
        m_emails.remove(call.me);
        m_world.user(call.me).email = address;
        return userRecord(m_world, m_world.user(call.me), call.me);
    });
}

}
