#include "file_dialogs.h"

#include "file_portal.h"
#include "utils/deferred.h"

#include <QFileDialog>
#include <QFileInfo>
#include <QGuiApplication>
#include <QPointer>
#include <QStandardPaths>
#include <QWindow>

namespace {

std::optional<QString> firstOf(const QStringList &paths)
{
    return paths.isEmpty() ? std::nullopt : std::optional(paths.first());
}

// For desktops without a dialog of their own to offer.
QCoro::Task<QStringList> askQtDialog(FileQuestion question, const FileDialogs *dialogs)
{
    const auto dialog = new QFileDialog(nullptr, question.title);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    QObject::connect(dialogs, &FileDialogs::dismissed, dialog, &QDialog::reject);
    dialog->setNameFilter(question.filter);
    if (QFileInfo(question.folder).isDir())                    // it may have gone
        dialog->setDirectory(question.folder);
    switch (question.kind) {
    case FileQuestion::ExistingFile: dialog->setFileMode(QFileDialog::ExistingFile); break;
    case FileQuestion::ExistingFiles: dialog->setFileMode(QFileDialog::ExistingFiles); break;
    case FileQuestion::Folder: dialog->setFileMode(QFileDialog::Directory); break;
    case FileQuestion::NewFile:
        dialog->setAcceptMode(QFileDialog::AcceptSave);
        dialog->setFileMode(QFileDialog::AnyFile);
        dialog->setDirectory(QStandardPaths::writableLocation(QStandardPaths::DownloadLocation));
        dialog->selectFile(question.suggestedName);
    }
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

} // namespace

void FileDialogs::setLocked(bool isLocked)
{
    if (!std::exchange(m_isLocked, isLocked) && isLocked)
        emit dismissed();
}

QCoro::Task<QStringList> DesktopFileDialogs::ask(FileQuestion question)
{
    if (isLocked())
        co_return {};
    const QPointer<FileDialogs> self(this);
    const auto answer = co_await askFilePortal(question, self);
    if (answer)
        co_return *answer;
    if (!self || self->isLocked())
        co_return {};
    const bool isOpening = question.kind == FileQuestion::ExistingFile || question.kind == FileQuestion::ExistingFiles;
    if (isOpening)
        question.folder = m_lastFolder;
    const QStringList paths = co_await askQtDialog(question, self);
    if (self && isOpening && !paths.isEmpty())
        m_lastFolder = QFileInfo(paths.first()).path();
    co_return paths;
}

QCoro::Task<std::optional<QString>> DesktopFileDialogs::askForOne(FileQuestion question)
{
    const QStringList paths = co_await ask(question);
    co_return firstOf(paths);
}

QCoro::Task<std::optional<QString>> DesktopFileDialogs::openFile(QString title, QString filter)
{
    return askForOne({FileQuestion::ExistingFile, title, filter, {}});
}

QCoro::Task<QStringList> DesktopFileDialogs::openFiles(QString title, QString filter)
{
    return ask({FileQuestion::ExistingFiles, title, filter, {}});
}

QCoro::Task<std::optional<QString>> DesktopFileDialogs::saveFile(QString title, QString suggestedName)
{
    return askForOne({FileQuestion::NewFile, title, {}, suggestedName});
}

QCoro::Task<std::optional<QString>> DesktopFileDialogs::chooseFolder(QString title)
{
    return askForOne({FileQuestion::Folder, title, {}, {}});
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
