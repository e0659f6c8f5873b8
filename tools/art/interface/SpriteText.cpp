#include "art/interface/SpriteText.h"

#include <map>

#include "art/text/Blocks.h"

namespace art {
namespace {

constexpr float Degrees = 3.14159265f / 180;

vec3 ColourOption(Statement& words, const char* name, vec3 otherwise) {
    const std::string text = words.Option(name, std::string());
    return text.empty() ? otherwise : ParseColour(words.Source(), text);
}

Finish ParseFinish(const Line& line, const std::string& name) {
    static const std::map<std::string, Finish> known = {
        {"", Finish::Plain}, {"metal", Finish::Metal}, {"heat", Finish::Heat}, {"glow", Finish::Glow}};
    const auto found = known.find(name);
    if (found == known.end()) throw TextError(line, "no material " + name);
    return found->second;
}

vec2 Point(Statement& words, size_t index) {
    return vec2(words.Number(index, "a place x y"), words.Number(index + 1, "a place x y"));
}

// A darker, bluer kin of the colour.
vec3 InkFor(vec3 colour) {
    return glm::sqrt(glm::mix(colour * colour * .30f, vec3(.10f, .05f, .22f), .6f)) * .62f;
}

Layer ReadLayer(Statement& words) {
    Layer layer;
    layer.top = ParseColour(words.Source(), words.Word(1, "a colour"));
    layer.bottom = ColourOption(words, "to", layer.top);
    layer.ink = ColourOption(words, "ink", InkFor(layer.top));
    layer.alpha = words.Option("a", 1.f);
    layer.finish = ParseFinish(words.Source(), words.Option("mat", std::string()));
    layer.outline = words.Option("ol", 0.f);
    layer.bevel = words.Option("bev", 0.f);
    layer.gloss = words.Option("gloss", .45f);
    layer.depth = words.Option("w", layer.finish == Finish::Glow ? 20.f : 10.f);
    layer.isSoft = words.Option("soft", 0.f) > 0;
    layer.shadow = words.Option("sh", vec3(0));
    return layer;
}

// Every other corner lies on the inner radius; `wild` shortens some rays.
std::vector<vec2> StarCorners(float outer, float inner, int rays, float wild) {
    std::vector<vec2> corners;
    for (int i = 0; i < rays * 2; i++) {
        const double angle = 3.14159265358979 * i / rays;
        const float radius = i % 2 ? inner : outer * (1 - wild * float(i / 2 * 7 % 5) / 4);
        corners.push_back(radius * vec2(float(Sine(angle)), -float(Cosine(angle))));
    }
    return corners;
}

std::vector<vec2> ReadCorners(Statement& words) {
    std::vector<vec2> corners;
    for (size_t i = 2; i < words.Count(); i += 2) corners.push_back(Point(words, i));
    if (corners.size() < 3) throw TextError(words.Source(), "poly needs three corners");
    return corners;
}

void ReadForm(Statement& words, const std::string& form, FlatShape& shape) {
    using Form = FlatShape::Form;
    if (form == "poly") {
        shape.form = Form::Polygon;
        shape.radius = words.Number(1, "a rounding");
        shape.corners = ReadCorners(words);
        return;
    }
    shape.at = Point(words, 1);
    if (form == "circ") {
        shape.form = Form::Circle;
        shape.radius = words.Number(3, "a radius");
    } else if (form == "ell") {
        shape.form = Form::Ellipse;
        shape.half = Point(words, 3);
    } else if (form == "box") {
        shape.form = Form::Box;
        shape.half = Point(words, 3);
        shape.radius = words.Number(5, "a rounding");
    } else if (form == "cap") {
        shape.form = Form::Capsule;
        shape.end = Point(words, 3);
        shape.radius = words.Number(5, "a radius");
        shape.endRadius = words.Number(6, "a radius", shape.radius);
    } else if (form == "ring") {
        shape.form = Form::Ring;
        shape.radius = words.Number(3, "a radius");
        shape.width = vec2(words.Number(4, "a breadth"));
    } else if (form == "arc") {
        shape.form = Form::Arc;
        shape.radius = words.Number(3, "a radius");
        shape.width.x = words.Number(4, "a breadth");
        shape.angles = Point(words, 5) * Degrees;
        shape.width.y = words.Number(7, "a breadth", shape.width.x);
    } else if (form == "star") {
        shape.form = Form::Polygon;
        shape.corners = StarCorners(words.Number(3, "a radius"), words.Number(4, "an inner radius"),
                                    int(words.Number(5, "a number of rays")), words.Option("wild", 0.f));
        shape.radius = words.Number(6, "a rounding");
        if (shape.corners.size() < 4) throw TextError(words.Source(), "a star needs two rays");
    } else {
        throw TextError(words.Source(), "what is '" + form + "'?");
    }
}

FlatShape ReadShape(Statement& words) {
    std::string form = words.Word(0, "");
    FlatShape shape;
    if (form[0] == '-' || form[0] == '&') {
        shape.way = form[0] == '-' ? FlatShape::Way::Cut : FlatShape::Way::Keep;
        form.erase(0, 1);
    }
    ReadForm(words, form, shape);
    shape.blend = words.Option("k", 0.f);
    shape.turn = words.Option("rot", 0.f) * Degrees;
    shape.copies = int(words.Option("rep", 1.f));
    shape.isTwin = words.Option("sym", 0.f) > 0;
    return shape;
}

SpriteText ReadSprite(Statement& words) {
    constexpr float Largest = 1000;
    SpriteText sprite;
    sprite.name = words.Word(1, "a name");
    sprite.size.x = words.Number(2, "a width");
    sprite.size.y = words.Number(3, "a height", sprite.size.x);
    sprite.border = words.Option("cut", 0.f);
    sprite.texels = int(words.Option("tex", 2.f));
    const vec2 texels = sprite.size * float(sprite.texels);
    if (!(texels.x >= 1 && texels.y >= 1 && texels.x <= Largest && texels.y <= Largest))
        throw TextError(words.Source(), sprite.name + " has no sensible size");
    return sprite;
}

}  // namespace

std::vector<SpriteText> ReadSprites(const std::filesystem::path& path) {
    std::vector<SpriteText> sprites;
    std::map<std::string, std::string> places;
    for (const Line& line : Blocks().Expand(ReadLines(path))) {
        Statement words(line);
        const std::string& kind = words.Word(0, "");
        if (kind == "sprite") {
            sprites.push_back(ReadSprite(words));
            const auto [other, isNew] = places.emplace(sprites.back().name, line.where);
            if (!isNew) throw TextError(line, "another " + other->first + " stands in " + other->second);
        } else if (sprites.empty()) {
            throw TextError(line, "needs a sprite before it");
        } else if (kind == "part") {
            sprites.back().layers.push_back(ReadLayer(words));
        } else if (sprites.back().layers.empty()) {
            throw TextError(line, "needs a part before it");
        } else {
            sprites.back().layers.back().shapes.push_back(ReadShape(words));
        }
        words.Finish();
    }
    return sprites;
}

}  // namespace art
