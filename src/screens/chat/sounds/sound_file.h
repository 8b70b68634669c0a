#pragma once

#include "models/message.h"

#include <QtQml/qqmlregistration.h>

// A voice message or a piece of music, as its bubble shows it.
struct SoundFile
{
    Q_GADGET
    QML_VALUE_TYPE(soundFile)
    Q_PROPERTY(qint64 id READ id CONSTANT)
    Q_PROPERTY(QString name READ name CONSTANT)
    Q_PROPERTY(QString size READ size CONSTANT)             // "" when nobody knows
    Q_PROPERTY(qreal duration READ duration CONSTANT)       // in milliseconds
    Q_PROPERTY(QList<qreal> wave READ wave CONSTANT)        // how loud it is, from 0 to 1

public:
    Attachment file;
    qint64 messageId = 0;                                   // whose it is
    qint64 chatId = 0;
    QString senderName;
    QDateTime writtenAt;

    qint64 id() const { return file.id; }
    QString name() const { return nameOf(file.filename); }
    QString size() const;
    qreal duration() const { return 1000.0 * file.duration.value_or(0); }
    QList<qreal> wave() const;

    static QString nameOf(const QString &filename);         // as people would write it

    bool operator==(const SoundFile &) const = default;
};

// 80 values that stand for any number of them.
QList<qreal> resampled(const QList<qreal> &wave);
