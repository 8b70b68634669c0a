#include "web_pages.h"

#include "config/api_config.h"
#include "platform/opener.h"
#include "utils/background.h"

QString WebPages::makerCredit()
{
    return ApiConfig::current().makerCredit;
}

void WebPages::open(const QString &address)
{
    inBackground(m_opener.openAddress(QUrl(address)));
}

void WebPages::openMaker()
{
    open(ApiConfig::current().makerUrl);
}

void WebPages::openTerms()
{
    open(ApiConfig::current().termsUrl);
}
