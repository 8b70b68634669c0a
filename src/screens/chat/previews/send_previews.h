#pragma once

#include "utils/custom_emoji_text.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QPointer>
#include <QStringList>

class Composer;
class Navigator;
class SendPreview;
struct FileSign;

// What the user decided before something is sent.
struct SendChoice
{
    QStringList files;                      // that are left, in their order
    EncodedText caption;                    // trimmed; may be empty
    bool shouldCompress = false;            // pictures and videos, unless they go as files
    bool isGrouped = false;                 // several become one album
};

// Shows what is about to go into an open chat, and asks for a caption and for the way it goes. Each preview answers
// nothing when the user thinks better of it, or when the chat is closed.
class SendPreviews : public QObject
{
    Q_OBJECT

public:
    using Choice = QCoro::Task<std::optional<SendChoice>>;

    // `folder`: for pictures that are edited before they go.
    SendPreviews(Navigator &navigator, Composer &composer, const QString &folder, QObject *parent = nullptr);
    ~SendPreviews() override { close(); }

    struct Medium
    {
        QString path;                       // of a picture or video
        QString compressedPath;             // of the picture's smaller copy; null = there is none
        bool goesAsFile = false;            // untouched, as a document
    };
    // One picture or video. What stands in the composer becomes the caption, and comes back if nothing is sent.
    Choice showMedium(Medium medium);
    // Several of them, or one that is left of several. `goesAsFiles`: untouched, as documents.
    Choice showMedia(QStringList paths, bool goesAsFiles = false);
    // A file that is neither.
    Choice showFile(QString path);
    // Any files together, without a caption.
    Choice showFiles(QStringList paths);

    bool areOpen() const;
    void close();                           // all that are open
    struct Taken
    {
        QStringList files;
        bool shouldCompress = true;
        bool goAsFiles = false;
    };
    Taken takeOpen();                       // closes the one in front, for others to join its files; what was written goes back

signals:
    void opened(const QStringList &files);

private:
    struct Way
    {
        bool canCompress = false;
        bool goesAsFiles = false;
    };
    Choice showAll(QString dialog, QStringList paths, FileSign (*sign)(const QString &), Way way);
    Choice show(QString dialog, SendPreview *preview);
    QCoro::Task<> edit(QPointer<SendPreview> preview, bool goesAsFile);

    Navigator &m_navigator;
    Composer &m_composer;
    const QString m_folder;
    QList<QPointer<SendPreview>> m_open;
    Turns m_life;
};

// How much will be sent of one picture or video, and of the picture's smaller copy; -1 = there is none.
QString mediumSummary(qint64 bytes, qint64 compressedBytes, bool goesAsFile);
QString editedSummary(qint64 bytes, bool goesAsFile);
// "3 файла · 1.5 МБ", in both languages
QString filesSummary(qint64 number, qint64 bytes);
