#include "chat_provider.h"

ChatProvider::~ChatProvider() = default;
