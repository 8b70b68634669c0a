#pragma once

// What keeps the user in the account for now. The later ones go before the others.
enum class AccountHold {
    none,
    sending,                                                // may be interrupted: what is stored goes on later
    inCall,
};

// Holds something of the signed-in account in memory. SessionProviders finds these among what it owns: whoever adds one
// has nothing to announce for a switch of accounts or a sign-out.
class AccountPart
{
public:
    virtual ~AccountPart() = default;

    virtual AccountHold accountHold() const { return AccountHold::none; }
    virtual void forgetAccount() = 0;                       // another one follows; what is stored stays
    virtual void endAccount() { forgetAccount(); }          // it is signed out: what is stored goes, too
    virtual void resumeAccount() {}                         // somebody is signed in, and their data are open
};
