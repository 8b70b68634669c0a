#pragma once

#include "utils/worker.h"

#include <QQmlEngine>

class Clipboard;
class Composer;
class FileDrop;
class FileSending;
class SessionProviders;

// What comes from the clipboard into an open chat: a picture is sent with the composer's text below it, all else becomes
// part of that text.
class Pasting : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")

public:
    Pasting(SessionProviders &providers, Clipboard &clipboard, Composer &composer, FileSending &files, FileDrop &drop,
            QObject *parent = nullptr);

    Q_INVOKABLE void handleClipboardPaste();                // by the keyboard: the text keeps its formatting
    Q_INVOKABLE void handleMobilePaste();                   // from a menu: it comes plain

signals:
    void plainTextWanted();                                 // the clipboard's, where the caret is

private:
    QCoro::Task<> paste(bool withMarkup);
    void insertText(bool withMarkup);
    QString clipboardMarkup() const;                        // null: there is nothing but plain text

    SessionProviders &m_providers;
    Clipboard &m_clipboard;
    Composer &m_composer;
    FileSending &m_files;
    FileDrop &m_drop;                       // a pasted picture goes the way of a dropped one
    Worker m_writer;
};
