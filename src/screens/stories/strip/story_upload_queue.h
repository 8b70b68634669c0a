/*
 * Gives QML a list of the own stories' uploads. StoryUploadRow::of turns one task, together with
 * the time it is asked at, into a row of finished values; the queue holds such rows in a single
 * model and takes retry and cancel by task id. Rows compare by value, so an equal row stands for
 * an unchanged display.
 */
#pragma once

#include "providers/stories/story_upload_task.h"
#include "utils/timer.h"
#include "utils/value_rows.h"

#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

class StoriesUploadProvider;

// One upload as its list shows it.
struct StoryUploadRow
{
    Q_GADGET
    QML_VALUE_TYPE(storyUploadRow)
    Q_PROPERTY(QString taskId MEMBER taskId CONSTANT)
    Q_PROPERTY(bool isVideo MEMBER isVideo CONSTANT)
    Q_PROPERTY(QString picture MEMBER picture CONSTANT)
    Q_PROPERTY(int status MEMBER status CONSTANT)
    Q_PROPERTY(QString label MEMBER label CONSTANT)
    Q_PROPERTY(QString age MEMBER age CONSTANT)
    Q_PROPERTY(QString detail MEMBER detail CONSTANT)
    Q_PROPERTY(bool isAtWork MEMBER isAtWork CONSTANT)
    Q_PROPERTY(bool hasFailed MEMBER hasFailed CONSTANT)
    Q_PROPERTY(double progress MEMBER progress CONSTANT)

public:
    qint64 id = 0;
    QString taskId;
    bool isVideo = false;
    QString picture;                        // a file; empty = none to show
    int status = 0;                         // a StoryUploadStatus
    QString label;
    QString age;
    QString detail;
    bool isAtWork = false;
    bool hasFailed = false;
    double progress = 0;

    static StoryUploadRow of(const StoryUploadTask &task, const QDateTime &now);

    // Compares each member, the texts too: once the age reads differently, the row counts as
    // changed though its task is the same.
    bool operator==(const StoryUploadRow &) const = default;
};

// The list of the own stories' uploads.
class StoryUploadQueue : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QAbstractListModel *rows READ rows CONSTANT)

public:
    using QObject::QObject;

    // QML calls this before it sets any property; the queue has none to be set, so
    // componentComplete has nothing left to do.
    void classBegin() override;
    void componentComplete() override {}

    // The model is a member, so this pointer stays the same as long as the queue lives.
    QAbstractListModel *rows() { return &m_rows; }
    Q_INVOKABLE void retry(const QString &taskId);
    Q_INVOKABLE void cancel(const QString &taskId);

private:
    void show();

    StoriesUploadProvider *m_uploads = nullptr;
    ValueRows<StoryUploadRow> m_rows;
    Timer m_ageing;
};
