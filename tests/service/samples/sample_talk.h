#pragma once

#include <QString>

namespace standin {

// Something that people write, in Russian or English; the same number gives the same text.
QString smallTalk(int number);
// A longer text of several paragraphs
QString longTalk();

}
