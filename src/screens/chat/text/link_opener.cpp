#include "link_opener.h"

#include "utils/background.h"
#include "utils/text_links.h"

void LinkOpener::open(const QString &link)
{
    const QUrl address = addressOf(link);
    if (address.isValid() && Opener::canOpen(address))
        inBackground(m_opener.openAddress(address));
}
