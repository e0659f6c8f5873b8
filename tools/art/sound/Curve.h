#pragma once

#include <vector>

#include "art/text/Lines.h"

namespace art {

// A curve with its times filled in and its pitch applied.
class Track {
public:
    struct Point {
        double time, value;
        double slope;  // to the next point: a difference, or the logarithm of a ratio
    };

    Track(std::vector<Point> points, bool exponential);
    double At(double time) const;

private:
    std::vector<Point> m_Points;
    bool m_Exponential;
};

// "900>200@.1>50": values with the seconds at which they are reached; where a time is missing, the points
// are spread evenly. "2x" is twice the note's pitch. Between values above 0 it moves by ratio.
class Curve {
public:
    Curve() = default;
    Curve(const Line& line, const std::string& text);
    explicit Curve(double value) : m_Points{{-1, value, false}} {}

    bool IsGiven() const { return !m_Points.empty(); }
    double LastTime() const;  // 0 when no point has one
    double Highest() const;   // of the values as they are written

    Track Fit(double length, double pitch = 1, double shift = 1) const;
    Track FitStraight(double length) const;  // moves by difference

private:
    struct Point {
        double time, value;
        bool ofPitch;
    };
    std::vector<Track::Point> Place(double length, double pitch, double shift) const;

    std::vector<Point> m_Points;
};

// Reads option `name`; without one the curve holds the default, or is not given.
Curve CurveOption(Statement& statement, const std::string& name);
Curve CurveOption(Statement& statement, const std::string& name, double otherwise);

// "a:b:c,a:b" as lists of numbers.
std::vector<std::vector<double>> ListOption(Statement& statement, const std::string& name, size_t least,
                                            size_t most);

}  // namespace art
