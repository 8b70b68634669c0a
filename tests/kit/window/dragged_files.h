/*
 * Plays a drag of local files by sending the drag events straight to the window, without a drag of
 * the platform. The constructor enters at the middle of the target and checks that this is
 * accepted. Then either drop() lets go at the same place with the same data, or leave() takes the
 * files away.
 */
#pragma once

#include <QMimeData>
#include <QQuickItem>
#include <QTest>
#include <QUrl>

// Files of this machine that somebody holds over an item of a window.
class DraggedFiles
{
public:
    DraggedFiles(QWindow &window, const QQuickItem &target, const QStringList &paths)
        : m_window(window), m_place(target.mapToScene(target.boundingRect().center()).toPoint())
    {
        QList<QUrl> addresses;
        for (const QString &path : paths)
            addresses.append(QUrl::fromLocalFile(path));
        m_data.setUrls(addresses);
        QDragEnterEvent enter(m_place, Qt::CopyAction | Qt::MoveAction, &m_data, Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(&window, &enter);
        QVERIFY(enter.isAccepted());
    }

    void drop()
    {
        QDropEvent drop(m_place, Qt::CopyAction | Qt::MoveAction, &m_data, Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(&m_window, &drop);
        // Moving is offered as well, so a target that chose it would fail here.
        QCOMPARE(drop.dropAction(), Qt::CopyAction);        // they stay where they are
    }
    void leave()
    {
        QDragLeaveEvent leave;
        QCoreApplication::sendEvent(&m_window, &leave);
    }

private:
    QWindow &m_window;
    QPoint m_place;
    QMimeData m_data;
};
