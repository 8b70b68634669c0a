/*
 * Answers QML's questions about the signed-in user from AuthProvider, keeping no copy, and puts
 * together their public link to copy or share. classBegin() has to come first, as it finds the
 * provider and passes its change signal on.
 */
#include "own_account.h"

#include "config/api_config.h"
#include "l10n/texts.h"
#include "platform/clipboard.h"
#include "providers/account/auth_provider.h"
#include "providers/session_providers.h"
#include "providers/shell/content_sharing.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"
#include "widgets/people/zid_tier.h"
#include "widgets/toast/app_toast.h"

using namespace Qt::StringLiterals;

void OwnAccount::classBegin()
{
    m_auth = &engineObject<SessionProviders>(qmlEngine(this))->auth;
    connect(m_auth, &AuthProvider::changed, this, &OwnAccount::changed);
}

const User &OwnAccount::user() const
{
    // Lasts as long as the program, so a reference to it can be returned when nobody is signed in.
    // The getters then read empty fields and need no check of their own.
    static const User nobody;
    return m_auth->user() ? *m_auth->user() : nobody;
}

QString OwnAccount::zidCaption() const
{
    const ZidTier tier = getZidTier(zid());
    return tier == ZidTier::gold ? fixedText<"ownGoldZid">() : tier == ZidTier::silver ? fixedText<"ownSilverZid">() : fixedText<"ownZid">();
}

QString OwnAccount::link() const
{
    // With the username "anna" the link ends in "/anna"; without a username it ends in the zid.
    return ApiConfig::current().publicDomain + u'/' + (username().isEmpty() ? zid() : username());
}

StorageLook OwnAccount::storage() const
{
    return StorageLook::of(m_auth->storageQuota());
}

void OwnAccount::fetchStorage()
{
    inBackground(m_auth->fetchStorageQuota());
}

void OwnAccount::copyLink()
{
    QQmlEngine *engine = qmlEngine(this);
    engineObject<Clipboard>(engine)->setText(address());
    engineObject<AppToast>(engine)->show(engineObject<Texts>(engine)->get<"linkCopied">());
}

// This desktop has no list of programs to share with: the link goes to the user's chats.
void OwnAccount::shareLink()
{
    const SharedContent content{.text = address(), .filePaths = {}};
    engineObject<Navigator>(qmlEngine(this))->push(u"ShareTargetScreen"_s, {{u"shared"_s, QVariant::fromValue(content)}});
}
