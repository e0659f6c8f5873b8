// Water that lies still but for its waves: bands of light that drift, break and close again.

#include "Shader/Code/Light.glsl"

#ifdef VERTEX
out vec3 vSeen;
out vec2 vPlace;

void main() {
    vec3 world, normal;
    Pose(world, normal);
    vec4 seen = uView * vec4(world, 1);
    vSeen = seen.xyz;
    vPlace = world.xz;
    gl_Position = uProjection * seen;
}
#else
in vec3 vSeen;
in vec2 vPlace;
out vec4 color;

void main() {
    vec2 p = vPlace;
    float t = uEye.w, swell = sin(p.x * 0.55 + p.y * 0.4 + t * 0.5);
    float wave = sin(p.y * 2.6 + swell * 1.6 + t * 0.9) + sin(p.x * 1.9 - p.y * 1.3 - t * 0.7 + swell) * 0.7;
    float aside = abs((p.x - uEye.x) / (p.y - uEye.z) - _Sun.x) / _Sun.y;
    float crest = wave + 0.9 * max(1.0 - aside, 0.0);
    vec3 own = mix(_Color.rgb, _Light.rgb, smoothstep(-0.4, 0.9, crest));
    own = mix(own, _Crest.rgb, smoothstep(1.25, 1.4, crest) * 0.85);
    color = vec4(ToScreen(mix(ToAmount(own) * uLight.rgb, uFog.rgb, FogAt(vSeen))), 0);
}
#endif
