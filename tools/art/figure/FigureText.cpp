#include "art/figure/FigureText.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "art/text/Blocks.h"

namespace art {
namespace {

Kind ParseKind(const Line& line, const std::string& text) {
    for (const Kind kind : {Kind::Cloth, Kind::Skin, Kind::Metal, Kind::Glow, Kind::Hair})
        if (text == NameOf(kind)) return kind;
    throw TextError(line, "no material " + text);
}

// "ArmL", or both sides for "Arm*".
std::vector<std::string> BothSides(const std::string& name) {
    if (name.back() != '*') return {name};
    const std::string stem = name.substr(0, name.size() - 1);
    return {stem + "L", stem + "R"};
}

class FigureReader {
public:
    FigureReader(const Line& line, Figure& figure) : m_Figure(figure) {
        Statement s(line);
        m_Figure.name = s.Word(1, "a name");
        m_Figure.where = line.where;
        m_Figure.metres = s.Option("scale", m_Figure.metres);
        m_Figure.triangles = int(s.Option("tri", float(m_Figure.triangles)));
        s.Finish();
        m_Figure.text = line.text;
    }

    void Read(const Line& line) {
        m_Figure.text += "\n" + line.text;
        Statement s(line);
        const std::string& word = s.Word(0, "");
        if (word == "rig") {
            ReadRig(s);
        } else if (word == "bone") {
            ReadBone(s);
        } else if (word == "part") {
            ReadPart(s);
        } else if (word == "pose") {
            ReadPose(s);
        } else if (word == "hold") {
            ReadHold(s);
        } else if (word == "point") {
            const std::string bone = BoneOf(s, 2);
            m_Figure.points.push_back({s.Word(1, "a name"),
                                       bone,
                                       s.Vector(3, "a place"),
                                       s.Option("rot", vec3(0)),
                                       1,
                                       {},
                                       vec2(0)});
        } else if (word == "shine") {
            m_Figure.lamps.push_back({s.Vector(1, "a place"), s.Number(4, "a radius"), s.Option("k", .5f),
                                      ParseColour(line, s.Word(5, "a colour"))});
        } else {
            ReadPrimitive(s);
        }
        s.Finish();
    }

private:
    std::string BoneOf(Statement& s, size_t index) const {
        const std::string& name = s.Word(index, "a bone");
        for (const std::string& side : BothSides(name))
            if (m_Figure.skeleton.Find(side) < 0)
                throw TextError(s.Source(), m_Figure.name + " has no bone " + side);
        return name;
    }

    void ReadRig(Statement& s) {
        std::vector<Bone>& bones = m_Figure.skeleton.bones;
        bones.clear();
        if (s.Count() > 1) {
            if (s.Word(1, "") != "none") throw TextError(s.Source(), "a rig has only options, or is 'none'");
            bones = {{"Root"}};
            return;
        }
        const float leg = s.Option("leg", 1.75f);
        const float torso = s.Option("torso", 1.15f);
        const float ankle = s.Option("ankle", .2f);
        const float shin = (leg - ankle) * .5f;
        const vec3 raised(0, 0, s.Option("up", 45.f));
        const vec3 spread(0, 0, s.Option("spread", 6.f));
        const auto add = [&](const std::string& name, const std::string& parent, vec3 offset,
                             vec3 bindAngles = vec3(0)) {
            bones.push_back({name, m_Figure.skeleton.Find(parent), offset, bindAngles});
        };
        add("Hips", "", {0, leg, 0});
        add("Spine1", "Hips", {0, torso * .25f, 0});
        add("Chest", "Spine1", {0, torso * .35f, 0});
        add("Neck", "Chest", {0, torso * .4f, 0});
        add("Head", "Neck", {0, s.Option("neck", .1f), s.Option("headz", .03f)});
        for (const std::string side : {"L", "R"}) {
            const float out = side == "L" ? 1.f : -1.f;
            add("Arm" + side, "Chest", {out * s.Option("sh", .5f), torso * .4f - s.Option("shy", .12f), 0},
                raised);
            add("Fore" + side, "Arm" + side, {0, -s.Option("arm", .6f), 0});
            add("Hand" + side, "Fore" + side, {0, -s.Option("fore", .6f), 0});
            add("Thigh" + side, "Hips", {out * s.Option("hip", .22f), 0, 0}, spread);
            add("Shin" + side, "Thigh" + side, {0, -shin, 0});
            add("Foot" + side, "Shin" + side, {0, -shin, 0}, -spread);
        }
    }

    void ReadBone(Statement& s) {
        const std::string parent = BoneOf(s, 2);
        const std::string& name = s.Word(1, "a name");
        if (m_Figure.skeleton.Find(name) >= 0)
            throw TextError(s.Source(), m_Figure.name + " has a bone " + name + " already");
        m_Figure.skeleton.bones.push_back(
            {name, m_Figure.skeleton.Find(parent), s.Vector(3, "a place"), s.Option("bind", vec3(0))});
    }

    void ReadPart(Statement& s) {
        Part part;
        part.name = s.Word(1, "a name");
        part.top = ParseColour(s.Source(), s.Word(2, "a colour"));
        part.bottom =
            s.Has("to") ? ParseColour(s.Source(), s.Option("to", "")) : part.top * vec3(.80f, .76f, .88f);
        part.kind = ParseKind(s.Source(), s.Option("mat", NameOf(Kind::Cloth)));
        part.blend = s.Option("k", part.blend);
        part.cell = s.Option("g", part.cell);
        part.outline = s.Option("ol", part.kind == Kind::Glow ? 0.f : 1.f);
        part.detail = s.Option("det", part.detail);
        part.occlusion = s.Option("ao", part.occlusion);
        if (part.cell <= 0) throw TextError(s.Source(), "the grid g must be above 0");
        m_Figure.parts.push_back(part);
    }

    void ReadPose(Statement& s) {
        Pose pose;
        if (s.Count() > 2) {
            const auto base = m_Figure.poses.find(s.Word(2, "a pose"));
            if (base == m_Figure.poses.end()) throw TextError(s.Source(), "no pose " + s.Word(2, ""));
            pose = base->second;
        }
        for (const auto& [bone, angles] : s.TakeOptions())
            for (const std::string& side : BothSides(bone)) pose[side] = ParseVector(s.Source(), angles);
        m_Figure.poses[s.Word(1, "a name")] = pose;
    }

    void ReadHold(Statement& s) {
        AttachPoint grip;
        grip.bone = BoneOf(s, 1);
        grip.name = grip.bone == "HandL"   ? "Point_L_Weapon"
                    : grip.bone == "HandR" ? "Point_R_Weapon"
                                           : "Point_U_Weapon";
        grip.holds = s.Word(2, "a figure to hold");
        grip.at = vec3(s.Number(3, "x", 0), s.Number(4, "y", 0), s.Number(5, "z", 0));
        grip.angles = s.Option("rot", vec3(0));
        grip.scale = s.Option("s", 1.f);
        grip.reach = vec2(s.Option("reach", vec3(0)));
        m_Figure.points.push_back(grip);
    }

    void ReadPrimitive(Statement& s) {
        Primitive shape;
        std::string word = s.Word(0, "");
        if (word[0] == '-' || word[0] == '&') {
            shape.join = word[0] == '-' ? Join::Cut : Join::Keep;
            word.erase(0, 1);
        }
        if (word != "limb" && word != "cap" && word != "ell" && word != "box" && word != "tor")
            throw TextError(s.Source(), "what is '" + s.Word(0, "") + "'?");
        if (m_Figure.parts.empty()) throw TextError(s.Source(), "a shape needs a part before it");
        Part& part = m_Figure.parts.back();
        shape.blend = s.Option("k", shape.join == Join::Add ? part.blend : .03f);
        shape.flatten = vec3(s.Option("fx", 1.f), s.Option("fy", 1.f), s.Option("fz", 1.f));

        const std::vector<mat4> bind = m_Figure.skeleton.Bind();
        const bool alsoMirrored = s.Option("sym", 0.f) != 0;
        for (const std::string& bone : BothSides(BoneOf(s, 1))) {
            shape.bone = m_Figure.skeleton.Find(bone);
            for (int copy = 0; copy <= int(alsoMirrored); copy++) {
                const bool mirrored = copy == 1 || IsRight(bone);
                const mat4 local = word == "limb" || word == "cap" ? ReadCapsule(s, word, mirrored, shape)
                                                                   : ReadBody(s, word, shape);
                const mat4 mirror = Placed(mat3(mirrored ? -1 : 1, 0, 0, 0, 1, 0, 0, 0, 1), vec3(0));
                shape.frame = bind[size_t(shape.bone)] * mirror * local;
                part.field.Add(shape);
            }
        }
    }

    // limb bone r0 r1: to the next joint. cap bone a b r0 r1: from a to b.
    mat4 ReadCapsule(Statement& s, const std::string& word, bool mirrored, Primitive& shape) const {
        vec3 from, to;
        size_t radii = 2;
        if (word == "limb") {
            from = s.Option("a", vec3(0));
            to = NextJoint(s, shape.bone) * vec3(mirrored ? -1 : 1, 1, 1) + s.Option("b", vec3(0));
        } else {
            from = s.Vector(2, "two places and a radius");
            to = s.Vector(5, "two places and a radius");
            radii = 8;
        }
        shape.shape = Shape::Capsule;
        shape.radius = s.Number(radii, "a radius");
        shape.radius2 = s.Number(radii + 1, "a radius", shape.radius);
        shape.length = std::max(glm::length(to - from), 1e-3f);
        const vec3 y = (to - from) / shape.length;
        const vec3 x = glm::normalize(glm::cross(y, std::abs(y.z) > .95f ? vec3(0, 1, 0) : vec3(0, 0, 1)));
        const vec3 turn(0, s.Option("rot", vec3(0)).y, 0);
        return Placed(mat3(x, y, glm::cross(x, y)) * Euler(turn), from);
    }

    vec3 NextJoint(const Statement& s, int bone) const {
        for (const Bone& next : m_Figure.skeleton.bones)
            if (next.parent == bone) return next.offset;
        throw TextError(s.Source(), "no joint after " + m_Figure.skeleton.bones[size_t(bone)].name);
    }

    // ell bone c radii, box bone c half round, tor bone c R r
    static mat4 ReadBody(Statement& s, const std::string& word, Primitive& shape) {
        if (word == "tor") {
            shape.shape = Shape::Ring;
            shape.radius = s.Number(5, "a radius");
            shape.radius2 = s.Number(6, "a thickness");
        } else {
            shape.shape = word == "ell" ? Shape::Ellipsoid : Shape::Box;
            const float first = s.Number(5, "a size");
            shape.size = vec3(first, s.Number(6, "", first), s.Number(7, "", first));
            if (word == "box") {
                shape.radius = s.Number(8, "a rounding", 0);
                shape.taper = s.Option("taper", 0.f);
            }
        }
        return Placed(Euler(s.Option("rot", vec3(0))), s.Vector(2, "a place"));
    }

    Figure& m_Figure;
};

void Check(const Figure& figure) {
    const Line line{"", figure.where};
    if (figure.skeleton.bones.empty() || figure.parts.empty())
        throw TextError(line, figure.name + " needs a rig and a part");
    for (const Part& part : figure.parts) {
        if (part.field.IsEmpty())
            throw TextError(line, figure.name + ": part " + part.name + " has no shape");
        const vec3 cells = (part.field.High() - part.field.Low()) / part.cell;
        if (cells.x * cells.y * cells.z > 1e8f) {
            throw TextError(line,
                            figure.name + ": part " + part.name + " is too large for its grid, raise g");
        }
    }
}

// The game hangs effects, signs and weapons on these names. A figure may place each elsewhere by a line of
// its own.
void AddUsualPoints(Figure& figure) {
    const auto add = [&](const std::string& name, const std::string& bone, vec3 at) {
        for (const AttachPoint& point : figure.points)
            if (point.name == name) return;
        figure.points.push_back({name, bone, at, vec3(0), 1, {}, vec2(0)});
    };
    if (figure.skeleton.IsThing()) return;
    add("Point_Head", "Head", vec3(0, .45f, 0));
    add("Point_Body", "Chest", vec3(0));
    for (const std::string side : {"L", "R"}) {
        add("Point_" + side + "_Hand", "Hand" + side, vec3(0, -.2f, 0));
        add("Point_" + side + "_Foot", "Foot" + side, vec3(0));
        add("Point_" + side + "_Weapon", "Hand" + side, vec3(0, -.2f, 0));
    }
    add("Point_U_Weapon", "Chest", vec3(0, .25f, -.4f));
    add("Point_D_Weapon", "Hips", vec3(0, 0, -.35f));
    add("Point_C_Weapon", "Chest", vec3(0, 0, .35f));
    add("Point_K_Weapon", "ShinR", vec3(0, 0, .2f));
    add("Point_S_Weapon", "ArmL", vec3(.1f, .1f, 0));
}

// A thing in a hand is drawn in the measure of the one who holds it.
void FitHeldThings(std::vector<Figure>& figures) {
    for (Figure& figure : figures) {
        for (AttachPoint& point : figure.points) {
            if (point.holds.empty()) continue;
            const auto thing = std::find_if(figures.begin(), figures.end(),
                                            [&](const Figure& f) { return f.name == point.holds; });
            if (thing == figures.end()) {
                throw TextError({"", figure.where},
                                figure.name + " holds " + point.holds + ", which no text describes");
            }
            point.scale *= figure.metres / thing->metres;
            figure.text += "\n" + std::to_string(point.scale);
        }
    }
}

}  // namespace

const char* NameOf(Kind kind) {
    switch (kind) {
        case Kind::Cloth: return "cloth";
        case Kind::Skin: return "skin";
        case Kind::Metal: return "metal";
        case Kind::Glow: return "glow";
        case Kind::Hair: return "hair";
    }
    return "";
}

std::vector<Figure> ReadFigures(const std::vector<std::filesystem::path>& paths) {
    Blocks blocks;
    std::vector<Figure> figures;
    for (const std::filesystem::path& path : paths) {
        std::optional<FigureReader> reader;
        for (const Line& line : blocks.Expand(ReadLines(path)))
            if (SplitWords(line.text)[0] == "figure") reader.emplace(line, figures.emplace_back());
            else if (reader) reader->Read(line);
            else throw TextError(line, "needs a figure before it");
    }
    std::map<std::string, std::string> places;
    for (Figure& figure : figures) {
        const auto [other, isNew] = places.emplace(figure.name, figure.where);
        if (!isNew)
            throw TextError({"", figure.where}, "another " + figure.name + " stands in " + other->second);
        Check(figure);
        AddUsualPoints(figure);
    }
    FitHeldThings(figures);
    return figures;
}

}  // namespace art
