#pragma once

class QString;
class Texts;

// The service's refusal in the interface language. A message that is not known comes back as it is.
QString translateApiError(const QString &message, const Texts &texts);
