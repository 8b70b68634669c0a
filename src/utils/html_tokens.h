#pragma once

#include <QString>

#include <functional>

// Splits HTML into its tags and texts. Forgiving, as pages are: what is no tag counts as text.
class HtmlTokens
{
public:
    struct Tag
    {
        QString name;                       // lower case
        QString style;                      // the "style" attribute, lower case, without blanks
        bool isClosing = false;
    };

    std::function<void(const Tag &)> onTag;
    std::function<void(const QString &)> onText;        // with its entities resolved

    void read(QStringView html) const;
};
