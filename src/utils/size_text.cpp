#include "size_text.h"

namespace {

struct Units
{
    QStringView bytes, kilobytes, megabytes, gigabytes;
};

constexpr Units s_latin{u" B", u" KB", u" MB", u" GB"};
constexpr Units s_russian{u" Б", u" КБ", u" МБ", u" ГБ"};

struct Form
{
    const Units &units = s_latin;
    bool hasBytes = true;
    int kilobyteDecimals = 1;
    int megabyteDecimals = 1;
    bool hasGigabytes = false;
};

QString write(qint64 bytes, const Form &form)
{
    constexpr double kilobyte = 1024, megabyte = kilobyte * 1024, gigabyte = megabyte * 1024;
    const auto text = [](double number, int decimals, QStringView unit) {
        return QString::number(number, 'f', decimals).append(unit);
    };
    if (bytes < kilobyte && form.hasBytes)
        return text(bytes, 0, form.units.bytes);
    if (bytes < megabyte)
        return text(bytes / kilobyte, form.kilobyteDecimals, form.units.kilobytes);
    if (bytes < gigabyte || !form.hasGigabytes)
        return text(bytes / megabyte, form.megabyteDecimals, form.units.megabytes);
    return text(bytes / gigabyte, 2, form.units.gigabytes);
}

} // namespace

namespace size_text {

QString full(qint64 bytes)
{
    return write(bytes, {.hasGigabytes = true});
}

QString upToMegabytes(qint64 bytes)
{
    return write(bytes, {});
}

QString fromKilobytes(qint64 bytes)
{
    return write(bytes, {.hasBytes = false});
}

QString rounded(qint64 bytes)
{
    return write(bytes, {.kilobyteDecimals = 0});
}

QString roundedFromKilobytes(qint64 bytes)
{
    return write(bytes, {.hasBytes = false, .kilobyteDecimals = 0});
}

QString russian(qint64 bytes)
{
    return write(bytes, {.units = s_russian, .hasGigabytes = true});
}

QString russianStorage(qint64 bytes)
{
    return write(bytes, {.units = s_russian, .megabyteDecimals = 0, .hasGigabytes = true});
}

} // namespace size_text
