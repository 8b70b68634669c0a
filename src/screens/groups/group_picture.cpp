#include "group_picture.h"

#include "l10n/texts.h"
#include "platform/clipboard.h"
#include "platform/file_dialogs.h"
#include "platform/folders.h"
#include "providers/session_providers.h"
#include "screens/media/editor/circle_crop_dialog.h"
#include "screens/shell/late_toast.h"
#include "utils/clock.h"
#include "widgets/pages/navigator.h"

#include <QFile>
#include <QImageReader>
#include <QScopeGuard>

using namespace Qt::StringLiterals;

namespace {

QString temporaryFolder(QQmlEngine *engine)
{
    return engineObject<SessionProviders>(engine)->folders.temporary;
}

QString readablePatterns()
{
    QStringList patterns;
    for (const QByteArray &format : QImageReader::supportedImageFormats())
        patterns << u"*."_s + QString::fromLatin1(format);
    return patterns.join(u' ');
}

QCoro::Task<QString> cut(const QObject &viewModel, Turn life, QString path)
{
    QQmlEngine *engine = qmlEngine(&viewModel);
    const LateToast notices(engine);
    const QString unreadable = engineObject<Texts>(engine)->get<"unreadablePicture">();
    try {
        const QString round = co_await CircleCropDialog::show(*engineObject<Navigator>(engine), temporaryFolder(engine), path);
        if (life.isCurrent())
            co_return QString(round);
    } catch (const std::exception &error) {
        qWarning("The group's picture can't be cut: %s", error.what());
        notices.fail(unreadable);
    }
    co_return QString();
}

} // namespace

QCoro::Task<QString> group_picture::choose(const QObject &viewModel, Turn life)
{
    QQmlEngine *engine = qmlEngine(&viewModel);
    const Texts &texts = *engineObject<Texts>(engine);
    const QString title = texts.get<"groupPicture">(), filter = texts.get<"groupPictureFilter">().arg(readablePatterns());
    const std::optional<QString> path = co_await engineObject<SessionProviders>(engine)->dialogs.openFile(title, filter);
    if (!path || !life.isCurrent())
        co_return QString();
    co_return co_await cut(viewModel, life, *path);
}

QCoro::Task<QString> group_picture::paste(const QObject &viewModel, Turn life)
{
    QQmlEngine *engine = qmlEngine(&viewModel);
    const QByteArray picture = co_await engineObject<Clipboard>(engine)->image();
    if (picture.isEmpty() || !life.isCurrent())
        co_return QString();
    QFile file(temporaryFolder(engine) + u"/pasted_group_%1.png"_s.arg(Clock::current().now().toMSecsSinceEpoch()));
    const auto removal = qScopeGuard([&file] { file.remove(); });
    if (!file.open(QIODevice::WriteOnly) || file.write(picture) != picture.size() || !file.flush()) {
        qWarning("Paste avatar error: %s", qPrintable(file.errorString()));
        co_return QString();
    }
    co_return co_await cut(viewModel, life, file.fileName());
}
