#pragma once

#include <QString>

#include <exception>

// What an error says of itself, for the log.
inline QString errorText(const std::exception_ptr &error)
{
    try {
        std::rethrow_exception(error);
    } catch (const std::exception &known) {
        return QString::fromUtf8(known.what());
    } catch (...) {
        return QStringLiteral("unknown error");
    }
}
