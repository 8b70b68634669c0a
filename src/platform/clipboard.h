#pragma once

#include "utils/turns.h"
#include "utils/worker.h"

#include <QObject>
#include <QStringList>

// The desktop's clipboard. What it does not hold reads as null.
class Clipboard : public QObject
{
    Q_OBJECT

public:
    virtual QString text() const = 0;
    virtual QString html() const = 0;
    virtual QStringList files() const = 0;                     // of this machine
    virtual QCoro::Task<QByteArray> image() = 0;               // as PNG

    Q_INVOKABLE virtual void setText(const QString &text) = 0;
    virtual QCoro::Task<bool> setImage(QString path) = 0;      // a picture file; false when it is none
    virtual bool setFiles(const QStringList &paths) = 0;

signals:
    void changed();
};

class DesktopClipboard : public Clipboard
{
    Q_OBJECT

public:
    DesktopClipboard();

    QString text() const override;
    QString html() const override;
    QStringList files() const override;
    QCoro::Task<QByteArray> image() override;
    void setText(const QString &text) override;
    QCoro::Task<bool> setImage(QString path) override;
    bool setFiles(const QStringList &paths) override;

private:
    Turns m_turns;                                             // of what is to be in it
    Worker m_painter;
};

// For tests, which share one desktop: a clipboard of their own.
class ScriptedClipboard : public Clipboard
{
    Q_OBJECT

public:
    struct Content
    {
        QString text;
        QString html;
        QByteArray image;
        QStringList files;
    };

    const Content &content() const { return m_content; }
    void setContent(const Content &content);

    QString text() const override { return m_content.text; }
    QString html() const override { return m_content.html; }
    QStringList files() const override { return m_content.files; }
    QCoro::Task<QByteArray> image() override { co_return QByteArray(m_content.image); }
    void setText(const QString &text) override { setContent({.text = text}); }
    QCoro::Task<bool> setImage(QString path) override;
    bool setFiles(const QStringList &paths) override;

private:
    Content m_content;
};
