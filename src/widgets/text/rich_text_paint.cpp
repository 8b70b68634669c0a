/*
 * Draws a text as scene graph nodes, layer by layer: shades, then the selection, then glyphs with
 * their strike or underline, and emoji pictures on top. Each layer walks the document's fragments
 * and looks up the run behind each fragment for its colour. The scene graph polishes an item
 * before it paints it, so updatePolish() brings the emojis up to date that updatePaintNode() then
 * draws.
 */
#include "text_selection_area.h"
#include "widgets/qt/text_node.h"

#include <QGlyphRun>

QColor RichText::colorOf(const TextRun &run) const
{
    if (run.mark == TextRun::StandingOut)
        return m_theme->accentTextColor();
    if (run.mark == TextRun::Sender) {
        QColor nearlyClear = m_theme->foregroundColor();
        nearlyClear.setAlphaF(0.8F);
        return nearlyClear;
    }
    // The whole `||` is the condition: a link takes the link colour only where links aren't
    // underlined.
    return run.link.isNull() || m_underlinesLinks ? color() : m_theme->linkColor();
}

QColor RichText::shadeOf(const TextRun &run) const
{
    if (isHidden(run))
        return m_theme->spoilerColor();
    if (run.code)
        return m_theme->codeShadeColor();
    return run.mark == TextRun::Found ? m_theme->foundColor()
        : run.mark == TextRun::CurrentlyFound ? m_theme->currentlyFoundColor() : QColor(Qt::transparent);
}

void RichText::updatePolish()
{
    m_emojis.update(m_document, [this](const TextFragment &fragment) {
        const TextRun &run = runOf(fragment);
        return isHidden(run) ? QColor() : colorOf(run);
    });
    const QVariantList before = std::exchange(m_emojiRects, m_emojis.rects());
    if (m_emojiRects != before)
        emit emojiMoved();
    // With nothing selected, this may be a new text for a row whose old one is gone, so the area
    // may hand it that row's range.
    if (TextSelectionArea *area = m_isSelectable && m_selectionStart == m_selectionEnd ? TextSelectionArea::around(*this) : nullptr)
        area->restore(*this);
    update();                               // a frame may have been drawn after this was asked for: it shows pictures that are gone
}

QSGNode *RichText::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    TextNode text(old, *this);
    forEachFragment(m_document, [&](const TextFragment &fragment) {
        const QColor shade = shadeOf(runOf(fragment));
        if (shade.alpha() > 0)
            text.addArea(fragment.rect(), shade);
    });
    forEachFragment(m_document, [&](const TextFragment &fragment) {
        // Clips the selection to this fragment: a selection of 5 to 12 and a fragment at 8 with
        // length 10 give 0 to 4. Where they don't meet, start isn't below end.
        const int start = std::max(m_selectionStart, fragment.position) - fragment.position;
        const int end = std::min(m_selectionEnd, fragment.position + fragment.length) - fragment.position;
        if (start < end)
            text.addArea(fragment.rect(fragment.start + start, end - start), m_theme->selectionColor());
    });
    forEachFragment(m_document, [&](const TextFragment &fragment) {
        const TextRun &run = runOf(fragment);
        if (isHidden(run))
            return;
        for (const QGlyphRun &glyphs : fragment.line.glyphRuns(fragment.start, fragment.length))
            text.addGlyphs(fragment.origin, glyphs, colorOf(run));
        if (run.strike || (m_underlinesLinks && !run.link.isNull())) {
            const QFontMetricsF font(fragment.format.font().resolve(m_document.defaultFont()));
            // Font metrics measure the strike upwards from the baseline, but y grows downwards,
            // hence the minus. A struck link gets the strike and no underline.
            const qreal height = run.strike ? -font.strikeOutPos() : font.underlinePos();
            const QRectF line(fragment.rect().x(), fragment.baseline() + height, fragment.rect().width(), std::max(1.0, font.lineWidth()));
            text.addArea(line, colorOf(run));
        }
    });

    QSGNode *node = text.finish();
    m_emojis.draw(*node);
    return node;
}
