#include "names.h"

#include <QTextBoundaryFinder>

QString Names::initial(const QString &name)
{
    QTextBoundaryFinder graphemes(QTextBoundaryFinder::Grapheme, name);
    const qsizetype end = graphemes.toNextBoundary();
    return end > 0 ? name.first(end).toUpper() : QStringLiteral("?");
}
