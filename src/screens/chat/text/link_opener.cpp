#include "link_opener.h"

#include "utils/background.h"
#include "utils/text_links.h"

void LinkOpener::open(const QString &link)
{
    openPage(addressOf(link));
}

void LinkOpener::openPage(const QUrl &address)
{
    if (address.isValid() && Opener::canOpen(address))
        inBackground(m_opener.openAddress(address));
}
