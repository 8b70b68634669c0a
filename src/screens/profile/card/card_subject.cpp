/*
 * Opens a person's card as a popup: one overload finds the engine's navigator, the other hands it
 * a copy of the subject.
 */
#include "card_subject.h"

#include "widgets/pages/navigator.h"

using namespace Qt::StringLiterals;

void showUserProfileModal(QQmlEngine *engine, const CardSubject &subject)
{
    showUserProfileModal(*engineObject<Navigator>(engine), subject);
}

void showUserProfileModal(Navigator &navigator, const CardSubject &subject)
{
    navigator.showPopup(u"UserProfileDialog"_s, {{u"subject"_s, QVariant::fromValue(subject)}});
}
