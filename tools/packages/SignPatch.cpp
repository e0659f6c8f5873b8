// Makes a signed code patch of a library, for the program with this build id.
#include <cstdio>

#include "base/Files.h"
#include "framework/CodePatch.h"
#include "packages/Signer.h"

int main(int count, char** words) {
    using namespace game;
    if (count != 5) {
        std::fputs("sign-patch KEYFILE BUILD-ID LIBRARY OUT\n", stderr);
        return 2;
    }
    try {
        WriteFile(words[4], Signer(words[1]).Wrap(kForCode, PackCodePatch(words[2], ReadFile(words[3]))));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "sign-patch: %s\n", error.what());
        return 1;
    }
}
