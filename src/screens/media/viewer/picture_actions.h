#pragma once

#include "screens/media/media_tile.h"
#include "utils/turns.h"

#include <QCoroTask>

class AttachmentFiles;

// Saves and copies pictures and films that are looked at.
class PictureActions : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title MEMBER m_title NOTIFY changed)             // of the dialog that asks where to
    Q_PROPERTY(QString savedText MEMBER m_savedText NOTIFY changed)     // what is said then
    Q_PROPERTY(bool isSaving MEMBER m_isSaving NOTIFY changed)
    Q_PROPERTY(bool isSavingAll MEMBER m_isSavingAll NOTIFY changed)
    Q_PROPERTY(bool isCopying MEMBER m_isCopying NOTIFY changed)

public:
    using QObject::QObject;

    Q_INVOKABLE void save(const MediaTile &picture);
    Q_INVOKABLE void saveAll(const QVariantList &pictures);         // one after the other, each where the user says
    Q_INVOKABLE void copy(const MediaTile &picture);

signals:
    void changed();
    void told(const QString &text, bool isError);

private:
    class Outcome;
    enum Result { Saved, Declined, Failed };

    QCoro::Task<Result> saveOne(Attachment picture);
    QCoro::Task<> saveNow(Attachment picture);
    QCoro::Task<> saveList(QList<Attachment> pictures);
    QCoro::Task<> copyNow(Attachment picture);
    void set(bool &flag, bool value);
    AttachmentFiles &files() const;

    QString m_title = QStringLiteral("Save");
    QString m_savedText;
    bool m_isSaving = false;
    bool m_isSavingAll = false;
    bool m_isCopying = false;
    Turns m_life;
};
