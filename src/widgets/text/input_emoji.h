#pragma once

#include "emoji_document.h"
#include "emoji_places.h"
#include "theme/theme.h"

class Clipboard;

// Gives a TextEdit around it its emoji: shows them as pictures, and stands for its text. Whoever reads, changes or
// copies that text does it here; the TextEdit itself has only one character for each emoji.
class InputEmoji : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY textChanged)
    Q_PROPERTY(KnownEmoji known READ known WRITE setKnown NOTIFY knownChanged)       // custom emoji that may stand in it

public:
    explicit InputEmoji(QQuickItem *parent = nullptr);

    QString text() const;
    void setText(const QString &text);
    const KnownEmoji &known() const { return m_known; }
    void setKnown(const KnownEmoji &known);

    Q_INVOKABLE void insert(const QString &text);       // in place of what is selected
    // From beside the text: the caret is where a selection was begun, and nothing that is selected goes.
    Q_INVOKABLE void insertAtCaret(const QString &text);
    Q_INVOKABLE void eraseAtCaret();                    // one code point, or a custom emoji
    Q_INVOKABLE void copy();
    Q_INVOKABLE void cut();
    Q_INVOKABLE void paste();
    Q_INVOKABLE void undo() { travel("canUndo", "undo"); }
    Q_INVOKABLE void redo() { travel("canRedo", "redo"); }

signals:
    void textChanged();
    void knownChanged();

protected:
    void componentComplete() override;
    void updatePolish() override;
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;

private:
    int selectionStart() const { return parentItem()->property("selectionStart").toInt(); }
    int selectionEnd() const { return parentItem()->property("selectionEnd").toInt(); }
    int caret() const;
    void replace(int start, int end, const QString &text);      // and leaves the caret after it
    Clipboard &clipboard() const;
    void travel(const char *isPossible, const char *step);      // of the TextEdit: it moves its caret along
    void correctSelection();

    QString m_initialText;
    KnownEmoji m_known;
    QString m_copied;                       // the latest text, with the tokens of its custom emoji
    QTextDocument *m_textDocument = nullptr;
    std::unique_ptr<EmojiDocument> m_document;
    Theme *m_theme = nullptr;
    EmojiPlaces m_places{*this};
};
