#include "art/sound/Curve.h"

#include <algorithm>

#include "art/sound/Functions.h"

namespace art {
namespace {

std::vector<std::string> Split(const std::string& text, char separator) {
    std::vector<std::string> parts;
    size_t from = 0;
    for (size_t at = text.find(separator); at != std::string::npos; at = text.find(separator, from)) {
        parts.push_back(text.substr(from, at - from));
        from = at + 1;
    }
    parts.push_back(text.substr(from));
    return parts;
}

}  // namespace

Track::Track(std::vector<Point> points, bool exponential)
    : m_Points(std::move(points)), m_Exponential(exponential) {
    for (size_t i = 0; i + 1 < m_Points.size(); i++) {
        const double from = m_Points[i].value;
        const double to = m_Points[i + 1].value;
        const double span = std::max(1e-9, m_Points[i + 1].time - m_Points[i].time);
        m_Points[i].slope = (exponential ? LogarithmOfTwo(to / from) : to - from) / span;
    }
}

double Track::At(double time) const {
    if (m_Points.size() == 1 || time <= m_Points[0].time) return m_Points[0].value;
    if (time >= m_Points.back().time) return m_Points.back().value;
    size_t next = 1;
    while (time > m_Points[next].time) {
        next++;
    }
    const Point& from = m_Points[next - 1];
    const double way = from.slope * (time - from.time);
    return m_Exponential ? from.value * PowerOfTwo(way) : from.value + way;
}

Curve::Curve(const Line& line, const std::string& text) {
    for (const std::string& part : Split(text, '>')) {
        const size_t at = part.find('@');
        std::string value = part.substr(0, at);
        Point point{-1, 0, value.ends_with('x')};
        if (point.ofPitch) value.pop_back();
        point.value = ParseNumber(line, value);
        if (at != std::string::npos) {
            point.time = ParseNumber(line, part.substr(at + 1));
            if (point.time < LastTime()) throw TextError(line, "'" + text + "' goes back in time");
        }
        m_Points.push_back(point);
    }
}

double Curve::LastTime() const {
    double last = 0;
    for (const Point& point : m_Points) {
        last = std::max(last, point.time);
    }
    return last;
}

double Curve::Highest() const { return std::ranges::max(m_Points, {}, &Point::value).value; }

std::vector<Track::Point> Curve::Place(double length, double pitch, double shift) const {
    std::vector<Track::Point> points;
    for (const Point& point : m_Points) {
        points.push_back({point.time, point.value * (point.ofPitch ? pitch : shift), 0});
    }
    if (points[0].time < 0) points[0].time = 0;
    if (points.back().time < 0) points.back().time = std::max(length, LastTime());
    for (size_t i = 1; i + 1 < points.size(); i++) {
        if (points[i].time >= 0) continue;
        size_t known = i;
        while (points[known].time < 0) {
            known++;
        }
        const double before = points[i - 1].time;
        points[i].time = before + (points[known].time - before) / double(known - i + 1);
    }
    return points;
}

Track Curve::Fit(double length, double pitch, double shift) const {
    const bool positive = std::ranges::all_of(m_Points, [](const Point& point) { return point.value > 0; });
    return Track(Place(length, pitch, shift), positive);
}

Track Curve::FitStraight(double length) const { return Track(Place(length, 1, 1), false); }

Curve CurveOption(Statement& statement, const std::string& name) {
    const std::string text = statement.Option(name, std::string());
    return text.empty() ? Curve() : Curve(statement.Source(), text);
}

Curve CurveOption(Statement& statement, const std::string& name, double otherwise) {
    const Curve curve = CurveOption(statement, name);
    return curve.IsGiven() ? curve : Curve(otherwise);
}

std::vector<std::vector<double>> ListOption(Statement& statement, const std::string& name, size_t least,
                                            size_t most) {
    std::vector<std::vector<double>> list;
    const std::string text = statement.Option(name, std::string());
    if (text.empty()) return list;
    for (const std::string& entry : Split(text, ',')) {
        std::vector<double> numbers;
        for (const std::string& number : Split(entry, ':')) {
            numbers.push_back(ParseNumber(statement.Source(), number));
        }
        if (numbers.size() < least || numbers.size() > most) {
            throw TextError(statement.Source(),
                            name + "=" + text + ": '" + entry + "' has the wrong count of numbers");
        }
        list.push_back(numbers);
    }
    return list;
}

}  // namespace art
