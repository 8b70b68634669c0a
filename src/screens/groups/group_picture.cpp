/*
 * Gets a picture from a file or the clipboard and has it cut round in a dialog. Both ways check
 * `life` again after the dialog, so a path that comes too late is dropped.
 */
#include "group_picture.h"

#include "platform/clipboard.h"
#include "platform/folders.h"
#include "providers/session_providers.h"
#include "screens/media/editor/circle_crop_dialog.h"
#include "screens/profile/own/picture_choice.h"
#include "utils/clock.h"
#include "widgets/pages/navigator.h"

#include <QFile>

using namespace Qt::StringLiterals;

QCoro::Task<QString> group_picture::choose(QQmlEngine *engine, Turn life)
{
    const Errand errand(engine);
    const QString round = co_await chooseAndCutPicture(errand, life, *engineObject<Navigator>(engine), &CircleCropDialog::show);
    co_return life.isCurrent() ? round : QString();
}

QCoro::Task<QString> group_picture::paste(QQmlEngine *engine, Turn life)
{
    const QByteArray picture = co_await engineObject<Clipboard>(engine)->image();
    if (picture.isEmpty() || !life.isCurrent())
        co_return QString();
    const QString folder = engineObject<SessionProviders>(engine)->folders.temporary;
    // The milliseconds in the name keep one paste apart from the next.
    const PassingFile pasted(folder + u"/pasted_group_%1.png"_s.arg(Clock::current().now().toMSecsSinceEpoch()));
    QString round;
    try {
        QFile file(pasted.path);
        // A short write counts as a failure. The file is still open while the dialog reads it by
        // its path, so without the flush a part could be missing there.
        if (!file.open(QIODevice::WriteOnly) || file.write(picture) != picture.size() || !file.flush())
            throw std::runtime_error(file.errorString().toStdString());
        round = co_await CircleCropDialog::show(*engineObject<Navigator>(engine), folder, pasted.path);
    } catch (const std::exception &error) {
        // `round` stays null, so the caller sees the same as when the user gives up.
        qWarning("Paste avatar error: %s", error.what());
    }
    co_return life.isCurrent() ? round : QString();
}
