#include "render/ShaderCache.h"

#include <GLES3/gl3.h>

#include <cstdio>
#include <sstream>
#include <stdexcept>

#include "base/Log.h"
#include "render/Program.h"

namespace game {
namespace {

// What every shader may use. Its own properties are declared in front of its code too.
constexpr char kPrelude[] = R"(
precision highp float;
precision highp int;
precision highp sampler2DArray;
precision highp sampler2DShadow;
layout(std140) uniform Frame {
    mat4 uView;         // from the world to the camera: x right, y up, -z ahead
    mat4 uProjection;
    mat4 uShadow;       // from the world to the projector's picture
    vec4 uEye;          // where the camera stands; seconds of game time
    vec4 uScreen;       // width, height; pixels for each of the 720 of the design
    vec4 uFog;          // amount of light; 0 = none, 1 = linear, 2 = exponential
    vec4 uFogRange;     // start, end
    vec4 uRim;          // amount of light around figures; how strong
    vec4 uLight;        // of the place
    vec4 uShadowColor;  // alpha = how dark
};
uniform float uActor;  // 1 for fighters and what they carry, 0 for scenery
)";

constexpr char kVertex[] = R"(
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec2 aUv;
layout(location = 3) in vec4 aColor;  // alpha = how open to the light
layout(location = 4) in vec4 aLook;   // kind of surface, outline, light at edges
#ifdef ROOM
layout(location = 5) in uvec4 aBones;
layout(location = 6) in vec4 aWeights;
layout(std140) uniform Bones { vec4 uBones[ROOM * 3]; };  // three rows each
#else
uniform vec4 uPlace[3];
#endif
uniform vec4 uLightmapPart;
vec2 LightmapPlace() { return aUv * uLightmapPart.xy + uLightmapPart.zw; }
void Pose(out vec3 world, out vec3 normal) {
#ifdef ROOM
    uvec4 b = aBones * 3u;
    vec4 w = aWeights;
    vec4 x = uBones[b.x] * w.x + uBones[b.y] * w.y + uBones[b.z] * w.z + uBones[b.w] * w.w;
    vec4 y = uBones[b.x + 1u] * w.x + uBones[b.y + 1u] * w.y + uBones[b.z + 1u] * w.z + uBones[b.w + 1u] * w.w;
    vec4 z = uBones[b.x + 2u] * w.x + uBones[b.y + 2u] * w.y + uBones[b.z + 2u] * w.z + uBones[b.w + 2u] * w.w;
#else
    vec4 x = uPlace[0], y = uPlace[1], z = uPlace[2];
#endif
    vec4 p = vec4(aPosition, 1);
    world = vec3(dot(x, p), dot(y, p), dot(z, p));
    normal = normalize(vec3(dot(x.xyz, aNormal), dot(y.xyz, aNormal), dot(z.xyz, aNormal)));
}
)";

constexpr char kFragment[] = R"(
uniform sampler2DArray uSpheres;     // light by direction, a layer for each kind of surface
uniform sampler2DShadow uShadowMap;
#ifdef LIGHTMAP
uniform sampler2D uLightmap, uLightmapDirection, uLightmapMask;
uniform float uLightmapMode;  // 1 = directions too
vec3 LightAt(vec2 place, vec3 normal) {
    vec4 from = texture(uLightmapDirection, place);
    float part = mix(1.0, dot(normal, from.xyz * 2.0 - 1.0) * 0.5 + 0.5, from.a * uLightmapMode);
    vec3 light = texture(uLightmap, place).rgb * part;
    return light * light;
}
float MovingShadows(vec2 place) { return texture(uLightmapMask, place).r; }
#else
vec3 LightAt(vec2 place, vec3 normal) { return uLight.rgb; }  // amount of it, without lamps
float MovingShadows(vec2 place) { return 1.0; }               // how much they may darken
#endif
float ShadowAt(vec3 place) {  // `place` in the projector's picture
    vec2 inside = step(vec2(0.002), place.xy) * step(place.xy, vec2(0.998));
    return (1.0 - texture(uShadowMap, vec3(place.xy, min(place.z, 0.9999) - 0.002))) * inside.x * inside.y;
}
)";

std::string Declare(const Shader& shader) {
    std::string code;
    for (const auto& [name, standard] : shader.GetProperties()) {
        if (standard.m_Kind == ShaderValue::Kind::Texture)
            code += "uniform sampler2D " + name + ";\nuniform vec4 " + name + "_ST;\nuniform float " + name +
                    "_Bias;\n";
        else
            code += (standard.m_Kind == ShaderValue::Kind::Number ? "uniform float " : "uniform vec4 ") +
                    name + ";\n";
    }
    return code;
}

// "0:12(5): error: ..." becomes "Shader/Code/Light.glsl:12: ...": the first complaint is the one that helps.
std::string Explain(const std::string& words, const Shader& shader) {
    std::istringstream lines(words);
    for (std::string line; std::getline(lines, line);) {
        constexpr std::string_view kError = "): error: ";
        const size_t error = line.find(kError);
        unsigned file = 0, place = 0;
        if (error == line.npos || std::sscanf(line.c_str(), "%u:%u(", &file, &place) != 2) continue;
        return (file < shader.GetFiles().size() ? shader.GetFiles()[file] : shader.GetName()) + ":" +
               std::to_string(place) + ": " + line.substr(error + kError.size());
    }
    return shader.GetName() + ": " + words.substr(0, words.find('\n'));
}

}  // namespace

ShaderPass ShaderCache::Make(const Shader& shader, const Shader::Pass& pass, size_t room,
                             bool hasLightmap) const {
    const std::string properties = Declare(shader);
    const std::string version = std::string("#version 300 es\n") + (hasLightmap ? "#define LIGHTMAP\n" : "");
    const std::string bones = room ? "#define ROOM " + std::to_string(room) + "\n" : "";
    ShaderPass made;
    made.m_Program =
        MakeProgram(version + "#define VERTEX\n" + bones + kPrelude + kVertex + properties + pass.m_Code,
                    version + "#define FRAGMENT\n" + kPrelude + kFragment + properties + pass.m_Code);
    const auto find = [&](const std::string& name) {
        return glGetUniformLocation(made.m_Program, name.c_str());
    };
    made.m_Place = find("uPlace");
    made.m_Actor = find("uActor");
    made.m_Lightmap = find("uLightmapMode");
    made.m_LightmapPart = find("uLightmapPart");
    glUseProgram(made.m_Program);
    glUniform1i(find("uSpheres"), kSpheresUnit);
    glUniform1i(find("uShadowMap"), kShadowUnit);
    glUniform1i(find("uLightmap"), kLightmapUnit);
    glUniform1i(find("uLightmapDirection"), kLightmapUnit + 1);
    glUniform1i(find("uLightmapMask"), kLightmapUnit + 2);
    for (const auto& [block, number] : {std::pair("Frame", kFrameBlock), {"Bones", kBonesBlock}}) {
        const unsigned index = glGetUniformBlockIndex(made.m_Program, block);
        if (index != GL_INVALID_INDEX) glUniformBlockBinding(made.m_Program, index, number);
    }
    int unit = kFirstUnit;
    for (const auto& [name, standard] : shader.GetProperties()) {
        const bool isTexture = standard.m_Kind == ShaderValue::Kind::Texture;
        made.m_Values.push_back({find(name), find(name + "_ST"), find(name + "_Bias")});
        if (isTexture) glUniform1i(made.m_Values.back().m_Value, unit++);
    }
    return made;
}

const ShaderPass& ShaderCache::Get(const Shader& shader, size_t pass, size_t bones, bool hasLightmap) {
    const size_t room = GetRoom(bones);
    const auto [found, isNew] = m_Passes.try_emplace({shader.GetHandle(), pass, room, hasLightmap});
    if (!isNew) return found->second;
    try {
        found->second = Make(shader, shader.GetPasses()[pass], room, hasLightmap);
    } catch (const std::exception& error) {
        LogError(Explain(error.what(), shader));
    }
    return found->second;
}

void ShaderCache::Sweep() {
    std::erase_if(m_Passes, [](const auto& entry) {
        if (entry.first.m_Shader.IsAlive()) return false;
        glDeleteProgram(entry.second.m_Program);
        return true;
    });
}

void ShaderCache::SetValues(const ShaderPass& pass, const Material& material, TextureCache& textures) const {
    const std::vector<ShaderValue>& values = material.GetValues();
    int unit = kFirstUnit;
    for (size_t i = 0; i < values.size() && i < pass.m_Values.size(); ++i) {
        const ShaderValue& value = values[i];
        const auto& [place, tiling, bias] = pass.m_Values[i];
        if (value.m_Kind == ShaderValue::Kind::Texture) {
            if (place >= 0) textures.Bind(unit, value.m_Texture);
            glUniform4f(tiling, value.m_Tiling.x, value.m_Tiling.y, value.m_Offset.x, value.m_Offset.y);
            glUniform1f(bias, value.m_Texture ? value.m_Texture->m_MipBias : 0);
            ++unit;
        } else if (value.m_Kind == ShaderValue::Kind::Number) {
            glUniform1f(place, value.m_Color.r);
        } else {
            glUniform4f(place, value.m_Color.r, value.m_Color.g, value.m_Color.b, value.m_Color.a);
        }
    }
}

}  // namespace game
