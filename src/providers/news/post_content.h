#pragma once

#include "models/news_post.h"

// What is shown and copied of a post.

QString stripHtml(QString html);
QList<NewsMedia> shownMedia(const NewsPost &post);          // its media, else its single picture
