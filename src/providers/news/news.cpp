#include "news.h"

#include "providers/session_providers.h"
#include "services/news/news_service.h"

News::News(SessionProviders &all) : service(all.own<NewsService>(all.api)) {}
