#pragma once

#include "custom_emoji_text.h"
#include "text_run.h"

// Texts of a few emoji are shown large. Which sizes apply depends on where the text stands.

bool isJumbomojiText(const QString &text);              // a message of its own, without a bubble
TextRuns jumbomoji(const QString &text);                // ordinary emoji in that message; empty when it holds words
int jumbomojiSize(const QString &text);                 // of its emoji, or of its letters

// A text of custom emoji, with ordinary ones between them. Empty when it has none, more than ten pieces, or words.
TextRuns customEmojiJumbo(const QString &text, const CustomEmojiEntities &entities);

TextRuns emojiRow(const QString &text);                 // emoji alone within a bubble; empty above ten
