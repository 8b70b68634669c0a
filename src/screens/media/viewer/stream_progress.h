#pragma once

#include "utils/timer.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

#include <optional>

// How much of a film has arrived that is played meanwhile.
class StreamProgress : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString key MEMBER m_key WRITE setKey NOTIFY keyChanged)     // in the media cache
    Q_PROPERTY(bool isKnown READ isKnown NOTIFY changed)                    // it is on its way
    Q_PROPERTY(double progress READ progress NOTIFY changed)                // 0 to 1

public:
    using QObject::QObject;

    void setKey(const QString &key);
    bool isKnown() const { return m_progress && *m_progress < 1; }
    double progress() const { return m_progress.value_or(0); }

signals:
    void keyChanged();
    void changed();

private:
    void look();

    QString m_key;
    std::optional<double> m_progress;
    bool m_hasSeen = false;
    int m_looks = 0;
    Timer m_looking;
};
