/*
 * Reads the signed-in user afresh from the AuthProvider at each call and passes its change signal
 * on, so nothing is cached here; without a user each getter answers an empty or false value.
 */
#include "own_profile.h"

#include "config/api_config.h"
#include "platform/clipboard.h"
#include "providers/account/auth_provider.h"

OwnProfile::OwnProfile(AuthProvider &auth, Clipboard &clipboard) : m_auth(auth), m_clipboard(clipboard)
{
    connect(&auth, &AuthProvider::changed, this, &OwnProfile::changed);
}

bool OwnProfile::isKnown() const
{
    return m_auth.user().has_value();
}

QString OwnProfile::name() const
{
    return m_auth.user() ? m_auth.user()->name : QString();
}

QString OwnProfile::handle() const
{
    if (!m_auth.user())
        return {};
    const User &user = *m_auth.user();
    // The username stands in when there is no zid.
    return user.zid.isEmpty() ? user.username : user.zid;
}

QString OwnProfile::avatarUrl() const
{
    return m_auth.user() ? m_auth.user()->fullAvatarUrl() : QString();
}

EmojiStatus OwnProfile::emojiStatus() const
{
    return m_auth.user() ? m_auth.user()->activeEmojiStatus().value_or(EmojiStatus()) : EmojiStatus();
}

bool OwnProfile::isHiddenFromSearch() const
{
    return m_auth.user() && !m_auth.user()->isSearchable;
}

QString OwnProfile::copyLink()
{
    // Leaves early with neither name, or without a user, so the clipboard keeps what it had.
    if (handle().isEmpty())
        return {};
    const QString link = ApiConfig::current().webUrl + u'/' + handle();
    m_clipboard.setText(link);
    return link;
}

bool OwnProfile::hasNoPhone() const
{
    return m_auth.user() && m_auth.user()->phone.isEmpty();
}
