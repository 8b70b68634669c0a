#pragma once

// Holds something of the signed-in account in memory. SessionProviders finds these among what it owns: whoever adds one
// has nothing to announce for a switch of accounts or a sign-out.
class AccountPart
{
public:
    virtual ~AccountPart() = default;

    virtual bool isSending() const { return false; }        // keeps the user from leaving the account
    virtual void forgetAccount() = 0;                       // another one follows; what is stored stays
    virtual void endAccount() { forgetAccount(); }          // it is signed out: what is stored goes, too
    virtual void resumeAccount() {}                         // it is open: after a sign-in, a switch or the program's start
};
