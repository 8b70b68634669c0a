#pragma once

#include "frame_figures.h"
#include "utils/timer.h"

#include <QQuickItem>

// Measures the frames of the window that it is in, as long as it is there.
class FrameMeter : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariantList lines READ lines NOTIFY changed)

public:
    explicit FrameMeter(QQuickItem *parent = nullptr);
    ~FrameMeter() override;

    QVariantList lines() const;
    Q_INVOKABLE void tellTickers() const;           // to the console
    Q_INVOKABLE void clearPictures() const;         // what is kept of those that were shown
    Q_INVOKABLE void toggleFrameLog();              // the toolkit's own, on the console

signals:
    void changed();

protected:
    void itemChange(ItemChange change, const ItemChangeData &data) override;

private:
    struct Recorder;
    void watch(QQuickWindow *window);
    void leave();
    void measure();

    std::shared_ptr<Recorder> m_recorder;           // the thread that draws has it, too
    QList<QMetaObject::Connection> m_connections;
    QList<FrameLine> m_lines;
    Timer m_measuring;
    bool m_isLogging = false;
};
