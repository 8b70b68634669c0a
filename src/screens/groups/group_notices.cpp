#include "group_notices.h"

#include "l10n/texts.h"

GroupNotices::GroupNotices(const QObject &viewModel)
    : LateToast(qmlEngine(&viewModel)), m_texts(*engineObject<Texts>(qmlEngine(&viewModel)))
{
}

void GroupNotices::failed() const
{
    if (isWanted())
        fail(m_texts.get<"groupChangeFailed">());
}

void GroupNotices::pictureFailed() const
{
    if (isWanted())
        fail(m_texts.get<"groupPictureFailed">());
}

QString GroupNotices::textOf(const std::exception &error)
{
    return fixedText<"fileError">().arg(QString::fromUtf8(error.what()));
}
