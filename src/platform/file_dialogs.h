#pragma once

#include <QCoroTask>
#include <QList>
#include <QObject>
#include <QString>
#include <QStringList>

#include <optional>

// The desktop's dialogs for files. Every answer is a path, or none when the user cancels.
class FileDialogs : public QObject
{
    Q_OBJECT

public:
    // `filter` names the kinds to choose from, as in "Pictures (*.png *.jpg)"; none: all files.
    virtual QCoro::Task<std::optional<QString>> openFile(QString title, QString filter = {}) = 0;
    virtual QCoro::Task<QStringList> openFiles(QString title, QString filter = {}) = 0;
    virtual QCoro::Task<std::optional<QString>> saveFile(QString title, QString suggestedName) = 0;
    virtual QCoro::Task<std::optional<QString>> chooseFolder(QString title) = 0;

    // Nobody looks through the files of a locked program: what is open is cancelled, and nothing opens.
    void setLocked(bool isLocked);
    bool isLocked() const { return m_isLocked; }

signals:
    void dismissed();

private:
    bool m_isLocked = false;
};

struct FileQuestion
{
    enum Kind { ExistingFile, ExistingFiles, NewFile, Folder };

    Kind kind = ExistingFile;
    QString title;
    QString filter;
    QString suggestedName;
    QString folder;                    // to begin in; empty: the desktop's choice
};

class DesktopFileDialogs : public FileDialogs
{
public:
    QCoro::Task<std::optional<QString>> openFile(QString title, QString filter) override;
    QCoro::Task<QStringList> openFiles(QString title, QString filter) override;
    QCoro::Task<std::optional<QString>> saveFile(QString title, QString suggestedName) override;
    QCoro::Task<std::optional<QString>> chooseFolder(QString title) override;

private:
    QCoro::Task<QStringList> ask(FileQuestion question);
    QCoro::Task<std::optional<QString>> askForOne(FileQuestion question);

    QString m_lastFolder;              // from which something was taken
};

// For tests: answers with what was laid ready, in order; nothing ready is a cancelled dialog.
class ScriptedFileDialogs : public FileDialogs
{
public:
    QList<QStringList> answers;
    QStringList asked;                 // titles, and names suggested for saving

    QCoro::Task<std::optional<QString>> openFile(QString title, QString filter) override;
    QCoro::Task<QStringList> openFiles(QString title, QString filter) override;
    QCoro::Task<std::optional<QString>> saveFile(QString title, QString suggestedName) override;
    QCoro::Task<std::optional<QString>> chooseFolder(QString title) override;

private:
    QStringList next();
};
