#pragma once

#include "emoji_places.h"
#include "theme/theme.h"
#include "utils/text_run.h"

#include <QFont>
#include <QQuickItem>
#include <QTextDocument>

// A text with emoji, links, code, spoilers and other styles: one item, however many pictures it holds. It wraps at its
// width, or at maximumWidth where it has none of its own. Texts that are selectable
// work together within a TextSelectionArea.
class RichText : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY contentChanged)      // without styles
    Q_PROPERTY(TextRuns runs READ runs WRITE setRuns NOTIFY contentChanged)     // in place of `text`
    Q_PROPERTY(QFont font READ font WRITE setFont NOTIFY fontChanged)
    Q_PROPERTY(bool isCode MEMBER m_isCode WRITE setIsCode NOTIFY fontChanged)  // lines of a monospaced font, further apart
    Q_PROPERTY(QColor color READ color WRITE setColor RESET resetColor NOTIFY colorChanged)
    Q_PROPERTY(bool underlinesLinks MEMBER m_underlinesLinks NOTIFY colorChanged)   // in place of their colour; set once
    Q_PROPERTY(qreal lineHeight MEMBER m_lineHeight NOTIFY fontChanged)         // of the font's size; 0 = its own; set once
    Q_PROPERTY(qreal maximumWidth READ maximumWidth WRITE setMaximumWidth NOTIFY limitsChanged)
    Q_PROPERTY(int maximumLineCount READ maximumLineCount WRITE setMaximumLineCount NOTIFY limitsChanged)   // 0 = any
    Q_PROPERTY(bool yieldable READ isYieldable WRITE setYieldable)      // custom emoji elsewhere move rather than those of this text
    Q_PROPERTY(bool selectable READ isSelectable WRITE setSelectable NOTIFY selectableChanged)
    Q_PROPERTY(bool isRevealed READ isRevealed WRITE setRevealed NOTIFY revealedChanged)       // what spoilers hide
    Q_PROPERTY(QVariantList emojiRects READ emojiRects NOTIFY emojiMoved)       // what isn't drawn in the text's colour

public:
    explicit RichText(QQuickItem *parent = nullptr);

    QString text() const;
    void setText(const QString &text) { setRuns(plainRuns(text)); }
    const TextRuns &runs() const { return m_runs; }
    void setRuns(const TextRuns &runs);
    const QFont &font() const { return m_font; }
    void setFont(const QFont &font);
    void setIsCode(bool isCode);
    QColor color() const;
    void setColor(const QColor &color);
    void resetColor();
    qreal maximumWidth() const { return m_maximumWidth; }
    void setMaximumWidth(qreal width);
    int maximumLineCount() const { return m_maximumLineCount; }
    void setMaximumLineCount(int count);
    bool isYieldable() const { return m_emojis.isYieldable(); }
    void setYieldable(bool isYieldable) { m_emojis.setYieldable(isYieldable); }
    bool isSelectable() const { return m_isSelectable; }
    void setSelectable(bool isSelectable);
    bool isRevealed() const { return m_isRevealed; }
    void setRevealed(bool isRevealed);
    const QVariantList &emojiRects() const { return m_emojiRects; }

    // The line on which a text ends, for what is to stand beside it. Absent for an empty text and for emoji alone.
    struct LastLine
    {
        qreal right = 0;
        qreal bottom = 0;
        qreal baseline = 0;
    };
    std::optional<LastLine> lastLine() const;

    std::optional<qreal> foundAt() const;   // the height at which the current hit of a search stands; absent without one

    // Selection, in positions of the document
    int positionAt(QPointF point) const;
    int length() const { return m_document.characterCount() - 1; }
    std::pair<int, int> wordAt(int position) const;
    void select(int start, int end);
    QString selectedText() const;
    bool endsLine() const { return m_runs.isEmpty() || !m_runs.constLast().goesOn; }

signals:
    void contentChanged();
    void fontChanged();
    void colorChanged();
    void limitsChanged();
    void selectableChanged();
    void revealedChanged();
    void emojiMoved();
    void laidOut();
    void linkActivated(const QString &link);

protected:
    void componentComplete() override;
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    void updatePolish() override;
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;
    void hoverMoveEvent(QHoverEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void mouseUngrabEvent() override;

private:
    static constexpr int RunProperty = QTextFormat::UserProperty + 2;       // which run a character belongs to
    static constexpr QChar CodeMargin{0x200A};                              // a hair space within the shade of code

    // Layout
    void rebuild();
    void layOut();
    void fill();
    void insert(QTextCursor &cursor, const TextRun &run, const QTextCharFormat &format, int &breaks);
    QTextCharFormat formatOf(int index) const;
    void cutTo(int lines);
    bool isPictures() const { return !m_runs.isEmpty() && m_runs.constFirst().pictureSize > 0; }

    // Drawing
    QColor colorOf(const TextRun &run) const;
    QColor shadeOf(const TextRun &run) const;
    bool isHidden(const TextRun &run) const { return run.spoiler && !m_isRevealed; }
    const TextRun &runOf(const TextFragment &fragment) const { return m_runs[fragment.format.intProperty(RunProperty)]; }

    // Pointer
    void updatePointer();
    void showPointer(bool isOverLink);
    const TextRun *runAt(QPointF point) const;
    bool answersClick(const TextRun *run) const { return run && (!run->link.isNull() || isHidden(*run)); }

    QTextDocument m_document;
    TextRuns m_runs;
    QFont m_font;
    bool m_isCode = false;
    std::optional<QColor> m_color;
    bool m_underlinesLinks = false;
    qreal m_lineHeight = 0;
    qreal m_maximumWidth = std::numeric_limits<qreal>::infinity();
    qreal m_naturalWidth = 0;               // of the widest line; infinite when it is wider than maximumWidth
    int m_maximumLineCount = 0;
    bool m_isCut = false;                   // the document holds only the lines that are shown
    bool m_isRevealed = false;

    Theme *m_theme = nullptr;
    EmojiPictures *m_emojiPictures = nullptr;
    EmojiPlaces m_emojis{*this};
    QVariantList m_emojiRects;

    int m_selectionStart = 0;
    int m_selectionEnd = 0;
    bool m_isSelectable = false;
    std::optional<QPointF> m_press;
};
