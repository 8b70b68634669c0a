#pragma once

#include "inline_emoji.h"
#include "utils/custom_emoji_text.h"

#include <QTextDocument>

#include <functional>

// The document of a text field in which every emoji stands as one picture, however many characters it has. Its text is
// what the user means: emoji by their characters, custom ones as tokens (utils/custom_emoji_text.h).
class EmojiDocument : public QObject
{
    Q_OBJECT

public:
    EmojiDocument(QTextDocument &document, InlineEmojiRoom &room);

    QString text() const { return text(0, m_document.characterCount() - 1); }
    QString text(int start, int end) const;             // between two positions of the document
    void setText(const QString &text);                  // can't be undone
    int replace(int start, int end, const QString &text);   // answers where the text ends
    // Undoes or redoes as many steps as make one for the user. `step` does one, and answers whether there was any.
    void travel(const std::function<bool()> &step);

    // The custom emoji that tokens may stand for. Others show a smiling face.
    const KnownEmoji &known() const { return m_known; }
    void setKnown(const KnownEmoji &known);

signals:
    void textChanged();                                 // after the emoji in it have become pictures

private:
    struct Piece                                        // what a character of the document stands for
    {
        QChar character;                                // itself
        QString emoji;                                  // or this

        bool operator==(const Piece &) const = default;
    };
    using Pieces = QList<Piece>;

    void noteChange(int position, int removed, int added);
    void showEmoji();
    bool showEmojiIn(const QTextBlock &block, QTextCursor &edit, bool isEditing);       // answers whether the edit has begun
    bool hasBareEmoji() const;                          // one that isn't a picture
    static QString textOf(const Pieces &pieces);
    static Pieces piecesOf(const QTextBlock &block);
    static Pieces piecesOf(const QString &text);
    void insertEmoji(QTextCursor &cursor, const QString &text) const;

    QTextDocument &m_document;
    KnownEmoji m_known;
    int m_changeStart = -1;                             // none
    int m_changeEnd = 0;
    bool m_isShowing = false;
};
