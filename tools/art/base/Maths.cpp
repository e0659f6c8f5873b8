#include "art/base/Maths.h"

#include <algorithm>
#include <cmath>

namespace art {
namespace {

constexpr double Pi = 3.14159265358979323846;

double SineSeries(double x) {
    const double q = x * x;
    double sum = 0;
    for (int n = 17; n > 1; n -= 2) sum = (1 - sum) * q / (n * (n - 1));
    return x * (1 - sum);
}

double CosineSeries(double x) {
    const double q = x * x;
    double sum = 0;
    for (int n = 16; n > 0; n -= 2) sum = (1 - sum) * q / (n * (n - 1));
    return 1 - sum;
}

double ArcTangent(double x) {
    for (int i = 0; i < 3; i++) x /= 1 + std::sqrt(1 + x * x);
    const double q = x * x;
    double sum = 0;
    for (int n = 21; n > 0; n -= 2) sum = 1.0 / n - q * sum;
    return 8 * x * sum;
}

}  // namespace

double Sine(double radians) {
    const double quarters = std::floor(radians / (Pi / 2) + .5);
    const double rest = radians - quarters * (Pi / 2);
    const int quadrant = int(quarters - 4 * std::floor(quarters / 4));
    const double value = quadrant % 2 ? CosineSeries(rest) : SineSeries(rest);
    return quadrant < 2 ? value : -value;
}

double Cosine(double radians) { return Sine(radians + Pi / 2); }

double ArcCosine(double x) {
    x = std::clamp(x, -1.0, 1.0);
    if (x < 0) return Pi - ArcCosine(-x);
    return 2 * ArcTangent(std::sqrt((1 - x) / (1 + x)));
}

double Exponential(double x) {
    const int halvings = 10;
    const double small = x / (1 << halvings);
    double value = 1;
    for (int n = 8; n > 0; n--) value = 1 + value * small / n;
    for (int i = 0; i < halvings; i++) value *= value;
    return value;
}

mat3 AxisAngle(vec3 axis, float radians) {
    const float s = float(Sine(radians));
    const float c = float(Cosine(radians));
    const vec3 a = glm::normalize(axis);
    const vec3 t = a * (1 - c);
    return mat3(t.x * a.x + c, t.x * a.y + s * a.z, t.x * a.z - s * a.y,  //
                t.y * a.x - s * a.z, t.y * a.y + c, t.y * a.z + s * a.x,  //
                t.z * a.x + s * a.y, t.z * a.y - s * a.x, t.z * a.z + c);
}

mat3 Euler(vec3 degrees) {
    const vec3 r = degrees * float(Pi / 180);
    return AxisAngle(vec3(0, 1, 0), r.y) * AxisAngle(vec3(1, 0, 0), r.x) * AxisAngle(vec3(0, 0, 1), r.z);
}

quat Slerp(quat a, quat b, float t) {
    float cosine = glm::dot(a, b);
    if (cosine < 0) {
        b = -b;
        cosine = -cosine;
    }
    if (cosine > .9999995f) return glm::normalize(a * (1 - t) + b * t);
    const double angle = ArcCosine(cosine);
    const double whole = Sine(angle);
    return glm::normalize(a * float(Sine((1 - t) * angle) / whole) + b * float(Sine(t * angle) / whole));
}

quat Between(vec3 from, vec3 to) {
    const float cosine = glm::dot(from, to);
    if (cosine < -.99999f) {
        const vec3 other = std::abs(from.x) < .5f ? vec3(1, 0, 0) : vec3(0, 1, 0);
        return quat(0, glm::normalize(glm::cross(from, other)));
    }
    return glm::normalize(quat(1 + cosine, glm::cross(from, to)));
}

}  // namespace art
