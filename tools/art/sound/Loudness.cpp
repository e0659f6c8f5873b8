#include "art/sound/Loudness.h"

#include "art/sound/Functions.h"

namespace art {
namespace {

// The energy that an ear notices, summed over blocks.
std::vector<double> WeightedEnergy(const Samples& samples, size_t block) {
    std::vector<double> energy(samples.size() / block);
    double x1 = 0, x2 = 0, y1 = 0, y2 = 0, z1 = 0, z2 = 0;
    for (size_t i = 0; i < energy.size() * block; i++) {
        const double x = samples[i];
        const double y = 1.53512485958697 * x - 2.69169618940638 * x1 + 1.19839281085285 * x2 +
                         1.69065929318241 * y1 - .73248077421585 * y2;
        const double z = y - 2 * y1 + y2 + 1.99004745483398 * z1 - .99007225036621 * z2;
        x2 = x1, x1 = x, y2 = y1, y1 = y, z2 = z1, z1 = z;
        energy[i / block] += z * z;
    }
    return energy;
}

double ToLoudness(double energy) { return ToDecibels(energy + 1e-12) / 2 - .691; }

double MeanAbove(const std::vector<double>& energies, double least) {
    double sum = 0;
    int count = 0;
    for (const double energy : energies) {
        if (ToLoudness(energy) <= least) continue;
        sum += energy;
        count++;
    }
    return ToLoudness(sum / std::max(1, count));
}

}  // namespace

double MusicLoudness(const Stereo& sound) {
    constexpr size_t kHop = 4800;
    constexpr size_t kWindow = 4;  // hops
    const std::vector<double> left = WeightedEnergy(sound.left, kHop);
    const std::vector<double> right = WeightedEnergy(sound.right, kHop);
    std::vector<double> means;
    for (size_t i = 0; i + kWindow <= left.size(); i++) {
        double sum = 0;
        for (size_t j = i; j < i + kWindow; j++) sum += left[j] + right[j];
        means.push_back(sum / (kWindow * kHop));
    }
    return MeanAbove(means, MeanAbove(means, -70) - 10);
}

double EffectLoudness(const Samples& sound) {
    constexpr size_t kWindow = 9600;
    const std::vector<double> energy = WeightedEnergy(sound, 1);
    double sum = 0;
    double most = 0;
    for (size_t i = 0; i < energy.size(); i++) {
        sum += energy[i] - (i >= kWindow ? energy[i - kWindow] : 0);
        most = std::max(most, sum);
    }
    return ToLoudness(most / kWindow);
}

void SoftClip(Samples& samples, double gain, double knee) {
    const double rest = 1 - knee;
    for (float& x : samples) {
        const double y = x * gain;
        const double over = std::abs(y) - knee;
        x = float(over < 0 ? y : std::copysign(knee + rest * HyperbolicTangent(over / rest), y));
    }
}

void Limit(Stereo& sound, double ceiling) {
    constexpr size_t kAhead = 144;
    constexpr double kRecovery = .00035;  // of the way, each sample
    const size_t length = sound.Length();
    std::vector<double> gain(length, 1);
    for (size_t i = 0; i < length; i++) {
        const double peak = std::max(std::abs(sound.left[i]), std::abs(sound.right[i]));
        if (peak <= ceiling) continue;
        const size_t end = std::min(length, i + kAhead + 1);
        for (size_t j = i > kAhead ? i - kAhead : 0; j < end; j++)
            gain[j] = std::min(gain[j], ceiling / peak);
    }
    double now = 1;
    std::vector<double> sums(length + 1);
    for (size_t i = 0; i < length; i++) {
        now = std::min(gain[i], now + (1 - now) * kRecovery);
        sums[i + 1] = sums[i] + now;
    }
    for (size_t i = 0; i < length; i++) {
        const size_t from = i > kAhead / 2 ? i - kAhead / 2 : 0;
        const size_t to = std::min(length, i + kAhead / 2 + 1);
        const double mean = (sums[to] - sums[from]) / double(to - from);
        sound.left[i] = float(sound.left[i] * mean);
        sound.right[i] = float(sound.right[i] * mean);
    }
}

}  // namespace art
