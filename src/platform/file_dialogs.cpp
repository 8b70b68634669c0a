#include "file_dialogs.h"

#include "utils/deferred.h"

#include <QFileDialog>
#include <QGuiApplication>
#include <QStandardPaths>
#include <QWindow>

namespace {

std::optional<QString> firstOf(const QStringList &paths)
{
    return paths.isEmpty() ? std::nullopt : std::optional(paths.first());
}

} // namespace

QCoro::Task<QStringList> DesktopFileDialogs::ask(QString title, Prepare prepare)
{
    const auto dialog = new QFileDialog(nullptr, title);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setFileMode(QFileDialog::ExistingFile);
    prepare(*dialog);
    if (QWindow *window = QGuiApplication::focusWindow()) {
        dialog->winId();                                       // makes its window, which then stays above ours
        dialog->windowHandle()->setTransientParent(window);
    }
    Deferred<QStringList> answer;
    QObject::connect(dialog, &QDialog::finished, [=](int result) mutable {
        answer.resolve(result == QDialog::Accepted ? dialog->selectedFiles() : QStringList());
    });
    dialog->open();
    co_return co_await answer;
}

QCoro::Task<std::optional<QString>> DesktopFileDialogs::openFile(QString title, QString filter)
{
    const Prepare prepare = [filter](QFileDialog &dialog) { dialog.setNameFilter(filter); };
    const QStringList paths = co_await ask(title, prepare);
    co_return firstOf(paths);
}

QCoro::Task<QStringList> DesktopFileDialogs::openFiles(QString title, QString filter)
{
    return ask(title, [filter](QFileDialog &dialog) {
        dialog.setFileMode(QFileDialog::ExistingFiles);
        dialog.setNameFilter(filter);
    });
}

QCoro::Task<std::optional<QString>> DesktopFileDialogs::saveFile(QString title, QString suggestedName)
{
    const Prepare prepare = [suggestedName](QFileDialog &dialog) {
        dialog.setAcceptMode(QFileDialog::AcceptSave);
        dialog.setFileMode(QFileDialog::AnyFile);
        dialog.setDirectory(QStandardPaths::writableLocation(QStandardPaths::DownloadLocation));
        dialog.selectFile(suggestedName);
    };
    const QStringList paths = co_await ask(title, prepare);
    co_return firstOf(paths);
}

QCoro::Task<std::optional<QString>> DesktopFileDialogs::chooseFolder(QString title)
{
    const Prepare prepare = [](QFileDialog &dialog) {
        dialog.setFileMode(QFileDialog::Directory);
        dialog.setOption(QFileDialog::ShowDirsOnly);
    };
    const QStringList paths = co_await ask(title, prepare);
    co_return firstOf(paths);
}

QStringList ScriptedFileDialogs::next()
{
    return answers.isEmpty() ? QStringList() : answers.takeFirst();
}

QCoro::Task<std::optional<QString>> ScriptedFileDialogs::openFile(QString title, QString)
{
    asked << title;
    co_return firstOf(next());
}

QCoro::Task<QStringList> ScriptedFileDialogs::openFiles(QString title, QString)
{
    asked << title;
    co_return next();
}

QCoro::Task<std::optional<QString>> ScriptedFileDialogs::saveFile(QString title, QString suggestedName)
{
    asked << title << suggestedName;
    co_return firstOf(next());
}

QCoro::Task<std::optional<QString>> ScriptedFileDialogs::chooseFolder(QString title)
{
    asked << title;
    co_return firstOf(next());
}
