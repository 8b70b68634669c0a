#include "app_version.h"

AppVersion AppVersion::current()
{
    return {QStringLiteral(KOLTA_VERSION), QStringLiteral(KOLTA_BUILD_NUMBER)};
}

QString AppVersion::full() const
{
    return buildNumber.isEmpty() ? version : version + u'+' + buildNumber;
}
