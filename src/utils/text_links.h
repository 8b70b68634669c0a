#pragma once

#include "text_run.h"

#include <QUrl>

// Web and mail addresses in texts.

// The run cut at its addresses, which become links. A run without any is answered as it is; in one with addresses the
// invisible characters are taken out, as some hide in copied addresses.
TextRuns withLinks(const TextRun &run);

// Whether it has the letters after it read backwards: an address among them would seem to be another.
bool turnsLetters(QChar character);

// What opens when an address in a text is clicked; invalid when that is nothing.
QUrl addressOf(const QString &link);

// The first address of a page that a text spells out: with a scheme, or from "www." on. Null when there is none.
QString firstPageIn(const QString &text);

// Whether a text names a page of that site, as siteOf() has it; empty = of any.
bool leadsTo(const QString &text, const QString &site);

// The host of a page as people say it, without "www."; empty when the address has none. Names in another alphabet than their
// last part's stay encoded: they can look like those of other sites.
QString siteOf(const QUrl &page);
