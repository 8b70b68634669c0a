#include "group_notices.h"

#include "l10n/texts.h"
#include "services/transport/failure_words.h"

#include <QQmlEngine>

GroupNotices::GroupNotices(const QObject &viewModel) : Errand(qmlEngine(&viewModel)) {}

void GroupNotices::failed() const
{
    if (counts())
        complain(texts().get<"groupChangeFailed">());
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
