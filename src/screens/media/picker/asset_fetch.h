#pragma once

#include "platform/photos/photo_library.h"
#include "utils/turns.h"

#include <QObject>
#include <QStringList>
#include <QtQml/qqmlregistration.h>

// Gets the files of photos and videos. Where some have to come from elsewhere first, the user sees how far that is, and
// can give it up.
class AssetFetch : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to a picker")
    Q_PROPERTY(bool isShown MEMBER m_isShown NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString icon READ icon NOTIFY changed)
    Q_PROPERTY(double progress MEMBER m_progress NOTIFY changed)            // 0 to 1; 0 also when nobody knows

public:
    explicit AssetFetch(PhotoLibrary &library) : m_library(library) {}

    // Those that can't be had are left out. None at all: the user has given it up.
    QCoro::Task<std::optional<QStringList>> fetch(QList<PhotoAsset> assets);
    Q_INVOKABLE void cancel();

    QString title() const;
    QString icon() const;

signals:
    void changed();

private:
    enum Kind { Photos, Videos, Mixed };
    Kind kind() const;
    QCoro::Task<bool> areOnDevice(QList<PhotoAsset> assets);
    QCoro::Task<QString> fileOf(PhotoAsset asset, PhotoLibrary::Progress progress);

    PhotoLibrary &m_library;
    QList<PhotoAsset> m_assets;
    bool m_isShown = false;
    int m_index = 0;
    double m_progress = 0;
    Turns m_runs;
};
