#pragma once

#include <cstdint>
#include <cstring>

// Functions for use on every sample: good to nine digits, quick, and made of operations that are exact by
// standard, so that the same text gives the same file on every machine.

namespace art {

constexpr double kPi = 3.14159265358979323846;

// Sine of a whole number of turns and a part; a quarter gives 1.
inline double SineOfTurns(double turns) {
    double x = turns - double(int32_t(turns + (turns < 0 ? -.5 : .5)));
    if (x > .25) x = .5 - x;
    if (x < -.25) x = -.5 - x;
    const double a = x * (2 * kPi);
    const double q = a * a;
    double sum = 1 - q / (12 * 13);
    sum = 1 - q / (10 * 11) * sum;
    sum = 1 - q / (8 * 9) * sum;
    sum = 1 - q / (6 * 7) * sum;
    sum = 1 - q / (4 * 5) * sum;
    return a * (1 - q / (2 * 3) * sum);
}

inline double CosineOfTurns(double turns) { return SineOfTurns(turns + .25); }

// 2 to the power of x, for |x| < 1000.
inline double PowerOfTwo(double x) {
    const int32_t whole = int32_t(x + (x < 0 ? -.5 : .5));
    const double a = (x - whole) * 0.69314718055994530942;
    double sum = 1 + a * (1. / 8);
    sum = 1 + a * (1. / 7) * sum;
    sum = 1 + a * (1. / 6) * sum;
    sum = 1 + a * (1. / 5) * sum;
    sum = 1 + a * (1. / 4) * sum;
    sum = 1 + a * (1. / 3) * sum;
    sum = 1 + a * (1. / 2) * sum;
    sum = 1 + a * sum;
    const uint64_t bits = uint64_t(whole + 1023) << 52;
    double scale;
    std::memcpy(&scale, &bits, sizeof scale);
    return sum * scale;
}

// Of normal numbers above 0.
inline double LogarithmOfTwo(double x) {
    uint64_t bits;
    std::memcpy(&bits, &x, sizeof bits);
    int exponent = int(bits >> 52) - 1023;
    bits = (bits & 0xfffffffffffffu) | 0x3ff0000000000000u;
    double part;
    std::memcpy(&part, &bits, sizeof part);
    if (part > 1.41421356237309504880) {
        part /= 2;
        exponent++;
    }
    const double t = (part - 1) / (part + 1);
    const double q = t * t;
    double sum = 1. / 13;
    for (int n = 11; n > 0; n -= 2) {
        sum = 1. / n + q * sum;
    }
    return exponent + 2 * t * sum * 1.44269504088896340736;
}

inline double Power(double base, double exponent) { return PowerOfTwo(exponent * LogarithmOfTwo(base)); }

inline double HyperbolicTangent(double x) {
    if (x > 20) return 1;
    if (x < -20) return -1;
    return 1 - 2 / (PowerOfTwo(x * (2 * 1.44269504088896340736)) + 1);
}

inline double FromDecibels(double decibels) { return PowerOfTwo(decibels * 0.16609640474436811739); }
inline double ToDecibels(double factor) { return LogarithmOfTwo(factor) * 6.02059991327962390427; }

}  // namespace art
