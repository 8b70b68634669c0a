#pragma once

#include <QString>

#include <memory>

// An input method in the midst of a word: the text has it once it is committed.
class ComposingHand
{
public:
    ComposingHand();
    ~ComposingHand();

    void compose(const QString &word);

private:
    class Method;
    const std::unique_ptr<Method> m_method;
};
