#pragma once

#include "base/Maths.h"
#include "schema/BGGameBase.h"

// Places and directions in state messages: ten-thousandths, as whole numbers.
namespace game {

inline BGGameBase::BGGSSyncStateVector3D ToSyncVector(Vec3 vector) {
    BGGameBase::BGGSSyncStateVector3D sent;
    sent.nPosX = Truncate(vector.x * 10'000);
    sent.nPosY = Truncate(vector.y * 10'000);
    sent.nPosZ = Truncate(vector.z * 10'000);
    return sent;
}

inline Vec3 FromSyncVector(const BGGameBase::BGGSSyncStateVector3D& sent) {
    return {static_cast<float>(sent.nPosX) / 10'000, static_cast<float>(sent.nPosY) / 10'000,
            static_cast<float>(sent.nPosZ) / 10'000};
}

}  // namespace game
