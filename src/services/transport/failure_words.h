#pragma once

#include <exception>

class QString;

// Why something failed, for a sentence on the screen: the service's own words, or plain ones instead of the machine's, which
// name hosts in English.
QString failureWords(const std::exception &failure);
