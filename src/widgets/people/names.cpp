#include "names.h"

#include "utils/graphemes.h"

QString Names::initial(const QString &name)
{
    return graphemes::initial(name);
}
