#pragma once

#include <QUrl>

// Addresses of the service's own web domain.

// The public handle in the first such address in a text that ends in one; null when there is none.
QString handleIn(const QString &text);

// An answer to a question of the service's own account.
struct AnswerLink
{
    QString token;                          // null when the address is something else
    QString action;

    static AnswerLink of(const QString &address);
};

// The public handle in a link that other programs open with this one, as in kolta://chat/handle; null when there is none.
QString handleInOwnLink(const QUrl &link);
