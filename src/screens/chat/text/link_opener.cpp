#include "link_opener.h"

#include "utils/background.h"
#include "utils/text_links.h"

#include <QPointer>

void LinkOpener::open(const QString &link)
{
    openPage(addressOf(link));
}

void LinkOpener::openPage(const QUrl &address)
{
    if (address.isValid() && Opener::canOpen(address))
        inBackground(pass(address));
}

QCoro::Task<> LinkOpener::pass(QUrl address)
{
    const QPointer<LinkOpener> self(this);
    try {
        co_await m_opener.openAddress(address);
    } catch (const OpenerError &failure) {
        qInfo("an address can't be opened: %s", failure.what());
        if (self)
            emit failed(address);
    }
}
