#pragma once

#include <QCoroTask>
#include <QNetworkRequest>

#include <optional>

// From where files may be fetched, and how large they may be. Other people name addresses too: the pictures of their
// emoji, whatever a redirect leads to.

enum class DownloadKind { Emoji, Picture, Media, File };    // media: films and sounds; a file: all else

bool isConfigured(const QUrl &url);                         // where the program is set to fetch from
qint64 mostBytes(DownloadKind kind, const QUrl &url);       // that was asked for, wherever it leads
constexpr auto foreignHost = QNetworkRequest::User;         // an attribute of requests to all others: its addresses

// A request to the address, or none when it must not be asked. Into this machine or its network it never leads, by
// number, name or detour, except to the addresses that the program is set to use.
QCoro::Task<std::optional<QNetworkRequest>> wayTo(QUrl url);
