#pragma once

#include "providers/stories/story_upload_task.h"

#include <QObject>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

// What is said and decided about a story in its editor, whether that is a photo's or a film's.
class StoryDraft : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString caption MEMBER m_caption NOTIFY changed)
    Q_PROPERTY(QVariantList hiddenFrom MEMBER m_hiddenFrom NOTIFY changed)          // User records
    Q_PROPERTY(bool archiveInProfile MEMBER m_archiveInProfile NOTIFY changed)

public:
    using QObject::QObject;

    StoryEditResult resultFor(const QString &path) const;

signals:
    void changed();

private:
    QString m_caption;
    QVariantList m_hiddenFrom;
    bool m_archiveInProfile = true;
};
