/*
 * Describes, as values for QML, what is written over a story and what is told of its upload. A
 * StoryLook is made whole by its of() for one index of a sequence and carries a StoryUploadLook
 * within it. The properties are constant, so a change is shown by making a new look and comparing
 * it with the old one.
 */
#pragma once

#include "utils/text_run.h"

#include <QtQml/qqmlregistration.h>

// These are only passed by reference here, so declaring them is enough and spares the includes.
class SessionProviders;
class StorySequence;
struct StoryUploadTask;

// What is told of an own story's upload.
struct StoryUploadLook
{
    Q_GADGET
    QML_VALUE_TYPE(storyUploadLook)
    Q_PROPERTY(QString text MEMBER text CONSTANT)
    Q_PROPERTY(double progress MEMBER progress CONSTANT)
    Q_PROPERTY(int percent MEMBER percent CONSTANT)
    Q_PROPERTY(bool isUnderWay MEMBER isUnderWay CONSTANT)
    Q_PROPERTY(bool isWaiting MEMBER isWaiting CONSTANT)
    Q_PROPERTY(bool hasFailed MEMBER hasFailed CONSTANT)

public:
    QString text;                           // empty when there is nothing to tell
    double progress = 0;
    int percent = 0;                        // never 100: the service has yet to say yes
    bool isUnderWay = false;                // also while it waits
    bool isWaiting = false;
    bool hasFailed = false;

    static StoryUploadLook of(const StoryUploadTask &task);

    // Compares the text as well, so each new percent in it makes another look.
    bool operator==(const StoryUploadLook &) const = default;
};

// What is written over a story.
struct StoryLook
{
    Q_GADGET
    QML_VALUE_TYPE(storyLook)
    Q_PROPERTY(bool hasAuthor MEMBER hasAuthor CONSTANT)
    Q_PROPERTY(QString authorName MEMBER authorName CONSTANT)
    Q_PROPERTY(QString authorAvatarUrl MEMBER authorAvatarUrl CONSTANT)
    Q_PROPERTY(QString postedAgo MEMBER postedAgo CONSTANT)
    Q_PROPERTY(bool hasCaption READ hasCaption CONSTANT)
    Q_PROPERTY(TextRuns caption MEMBER caption CONSTANT)
    Q_PROPERTY(QString thumbnailUrl MEMBER thumbnailUrl CONSTANT)
    Q_PROPERTY(bool isLiked MEMBER isLiked CONSTANT)
    Q_PROPERTY(StoryUploadLook upload MEMBER upload CONSTANT)

public:
    bool hasAuthor = false;
    QString authorName;
    QString authorAvatarUrl;
    // Empty when the time isn't valid; for a pending item it says instead that the story is being
    // sent.
    QString postedAgo;
    TextRuns caption;
    QString thumbnailUrl;
    bool isLiked = false;
    // Stays at its defaults, with an empty text, when the item has no task or the task is done.
    StoryUploadLook upload;

    static StoryLook of(const StorySequence &sequence, int index, SessionProviders &providers);
    // Derived from the runs, so the two can't disagree.
    bool hasCaption() const { return !caption.isEmpty(); }

    bool operator==(const StoryLook &) const = default;
};

// The present is passed in, so that the label follows from its arguments and not from a clock read
// inside.
QString postedAgoLabel(const QDateTime &postedAt, const QDateTime &now);
