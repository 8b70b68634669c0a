/*
 * Puts the failures of group changes into words and hands them to complain().
 */
#include "group_notices.h"

#include "l10n/texts.h"
#include "services/transport/failure_words.h"

#include <QQmlEngine>

GroupNotices::GroupNotices(const QObject &viewModel) : Errand(qmlEngine(&viewModel)) {}

void GroupNotices::tell(GroupActions::Outcome outcome) const
{
    if (!counts() || outcome == GroupActions::Outcome::Done)
        return;
    // An outcome that is neither done nor refused is told as unsure, since the change may have
    // been made all the same.
    const bool isRefused = outcome == GroupActions::Outcome::Refused;
    complain(isRefused ? texts().get<"groupChangeFailed">() : texts().get<"groupChangeUnsure">());
}

void GroupNotices::pictureFailed() const
{
    if (counts())
        complain(texts().get<"groupPictureFailed">());
}

QString GroupNotices::textOf(const std::exception &error)
{
    return fixedText<"fileError">().arg(failureWords(error));
}
