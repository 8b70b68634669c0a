#pragma once

#include "story_draft.h"
#include "utils/turns.h"

#include <QCoroTask>

// The photo of a story, as its last edit has left it.
class StoryPhoto : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString path MEMBER m_path NOTIFY changed)

public:
    using QObject::QObject;

    Q_INVOKABLE void edit();
    Q_INVOKABLE void confirm(StoryDraft *draft) { emit made(QVariant::fromValue(draft->resultFor(m_path))); }

signals:
    void changed();
    void abandoned();                       // the first edit was left without a picture
    void made(const QVariant &story);       // a StoryEditResult

private:
    QCoro::Task<> openEditor();

    QString m_path;
    bool m_wasEdited = false;
    bool m_isEdited = false;                // right now
    Turns m_life;
};
