#include "steady_image.h"

// Whatever shape it is cut into.
static QString pictureAt(const QUrl &source)
{
    const QString address = source.toString(QUrl::FullyEncoded);
    const bool isCached = address.startsWith(QLatin1StringView("image://media/"));      // then its address and its key follow
    return isCached ? address.section(u'/', 0, 4) : address;
}

void SteadyImage::load()
{
    if (m_next)
        m_next->clear(*this);
    if (status() != Ready || !window() || pictureAt(SharedPicture::shownBy(*this).source) != pictureAt(source())) {
        QQuickImage::load();
        return;
    }
    m_next.emplace(SharedPicture::wantedBy(*this));
    if (m_next->isLoading())
        m_next->onLoaded(*this, SLOT(showNext()));
    else
        showNext();
}

void SteadyImage::showNext()
{
    if (!m_next->isReady()) {
        m_next->clear(*this);               // whoever holds a failure shares it with all who ask again
        return;
    }
    QQuickImage::load();                    // it is there at once
    emit statusChanged(status());
}
