/*
 * Gives QML the user's own photos as a list, its limit, and the actions that change it. Two flags
 * keep a second picture from being started while one is being chosen or sent, and two Turns tell
 * running coroutines whether they may still touch this object's state.
 */
#pragma once

#include "own_photo.h"
#include "screens/settings/errand.h"
#include "utils/value_rows.h"

#include <QQmlParserStatus>

// The photos of the user's own profile.
class OwnPhotos : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(int limit MEMBER m_limit CONSTANT)
    Q_PROPERTY(bool isLoading MEMBER m_isLoading NOTIFY changed)        // for the first time
    Q_PROPERTY(bool isUploading MEMBER m_isUploading NOTIFY changed)

public:
    QAbstractItemModel *rows() { return &m_rows; }

    Q_INVOKABLE void add();
    Q_INVOKABLE void setMain(qint64 photoId);
    Q_INVOKABLE void remove(qint64 photoId);

    void classBegin() override;
    void componentComplete() override {}

signals:
    void changed();

private:
    QCoro::Task<> load();
    QCoro::Task<> chooseAndSend();
    QCoro::Task<> change(QCoro::Task<> request, QString success, QString failure);
    static QCoro::Task<> follow(Errand errand, QPointer<OwnPhotos> photos);       // a change that the service has taken

    const int m_limit = 5;
    ValueRows<OwnPhoto> m_rows;
    bool m_isLoading = true;
    // Set from add() until the picture is cut or given up; `m_isUploading` then takes over until
    // the list has been reloaded.
    bool m_isChoosing = false;
    bool m_isUploading = false;
    Turns m_loads;
    Turns m_life;
};
