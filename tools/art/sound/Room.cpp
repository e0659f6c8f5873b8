#include "art/sound/Room.h"

#include <array>

#include "art/sound/Filter.h"

namespace art {
namespace {

constexpr size_t kLines = 8;

class Delay {
public:
    explicit Delay(size_t length) : m_Buffer(length) {}

    double Oldest() const { return m_Buffer[m_At]; }
    void Push(double x) {
        m_Buffer[m_At] = x;
        if (++m_At == m_Buffer.size()) m_At = 0;
    }
    // Smears a sound in time without colouring it.
    double Smear(double x) {
        const double old = Oldest();
        const double in = x + .6 * old;
        Push(in);
        return old - .6 * in;
    }

private:
    std::vector<double> m_Buffer;
    size_t m_At = 0;
};

// One side on its way into the room.
struct Entrance {
    Filter rumble{140, .7};
    Delay wait{720};
    std::vector<Delay> smear;

    explicit Entrance(size_t more)
        : smear{Delay(241 + more), Delay(397 + more), Delay(577 + more), Delay(787 + more)} {}

    double Run(double x) {
        double y = wait.Oldest();
        rumble.Run(x);
        wait.Push(rumble.High());
        for (Delay& delay : smear) y = delay.Smear(y);
        return y;
    }
};

}  // namespace

void AddRoom(const Stereo& sent, Stereo& out, double seconds, double damping) {
    constexpr std::array<size_t, kLines> kLengths = {1447, 1789, 2113, 2459, 2777, 3163, 3571, 4001};
    std::vector<Delay> lines;
    std::array<double, kLines> loss, dull{}, y;
    for (size_t i = 0; i < kLines; i++) {
        lines.emplace_back(kLengths[i]);
        loss[i] = FromDecibels(-60 * double(kLengths[i]) / (seconds * kSampleRate));
    }
    Entrance left(0), right(31);
    for (size_t i = 0; i < sent.Length(); i++) {
        const double in[2] = {left.Run(sent.left[i]) * .5, right.Run(sent.right[i]) * .5};
        double sum = 0;
        for (size_t j = 0; j < kLines; j++) {
            dull[j] += (1 - damping) * (lines[j].Oldest() - dull[j]);
            y[j] = dull[j] * loss[j];
            sum += y[j];
        }
        for (size_t j = 0; j < kLines; j++) lines[j].Push(y[j] - sum / 4 + in[j % 2]);
        out.left[i] += float(.6 * (y[0] - y[2] + y[4] - y[6]));
        out.right[i] += float(.6 * (y[1] - y[3] + y[5] - y[7]));
    }
}

}  // namespace art
