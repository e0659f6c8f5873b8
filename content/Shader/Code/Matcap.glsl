// Figures and things without textures: light by the direction that a surface looks to, a sphere for each
// kind of surface. Defines: RIM (light around the edges), OUTLINE (the dark hull instead of the body),
// DEPTH (the body's place only), FADES (_AlphaScale).

#include "Shader/Code/Light.glsl"

#ifdef VERTEX
out vec4 vSeen;    // and the height above the ground
out vec4 vNormal;  // and twice the kind of surface + light at edges: fewer vectors are faster
out vec4 vColor;

void main() {
    vec3 world, normal;
    Pose(world, normal);
    vec4 seen = uView * vec4(world, 1);
    vSeen = vec4(seen.xyz, world.y);
    vNormal = vec4(mat3(uView) * normal, aLook.x * 510.0 + aLook.z);
    vColor = aColor;
    gl_Position = uProjection * seen;
#ifdef OUTLINE
    vec2 way = (uProjection * vec4(vNormal.xyz, 0)).xy * uScreen.xy;
    way /= max(length(way), 1e-5);
    float most = 0.02 * uProjection[1][1] * uScreen.y * 0.5 / gl_Position.w;  // two centimetres
    float width = mix(1.3, 2.2, uActor) * uScreen.z;
    gl_Position.xy += way * min(width, most) * aLook.y * 2.55 * 2.0 / uScreen.xy * gl_Position.w;
    gl_Position.z += 0.0006 * gl_Position.w;
    if (aLook.y < 0.01) gl_Position = vec4(0, 0, 2, 1);  // parts without an outline
#endif
}
#else
in vec4 vSeen, vNormal, vColor;
out vec4 color;  // alpha = the share that glows

#if defined(DEPTH)
void main() {}
#elif defined(OUTLINE)
void main() {
    vec3 own = ToAmount(vColor.rgb);
    vec3 line = mix(own * 0.35 + vec3(0.012, 0.008, 0.03), ToAmount(_OutLineColor.rgb), _OutLineColor.a);
    color = vec4(ToScreen(mix(line, uFog.rgb, FogAt(vSeen.xyz) * 0.8)), 0);
#ifdef FADES
    color.a = _AlphaScale;
#endif
}
#else
void main() {
    float kind = floor(vNormal.w * 0.5 + 0.001), edge = vNormal.w - kind * 2.0, open = vColor.a;
    bool metal = kind == 2.0, glows = kind == 3.0, hair = kind == 4.0;
    vec3 own = ToAmount(vColor.rgb * _Color.rgb);
    vec3 toEye = normalize(-vSeen.xyz), normal = normalize(vNormal.xyz);
    vec3 right = normalize(vec3(toEye.z, 0, -toEye.x)), up = cross(toEye, right);
    vec4 sphere = texture(uSpheres, vec3(vec2(dot(right, normal), dot(up, normal)) * 0.49 + 0.5, kind));

    vec3 shade = mix(vec3(0.30, 0.20, 0.42), vec3(1), smoothstep(0.05, 0.95, open));
    vec3 light = own * sphere.rgb * 2.0 * shade;
    light += own * edge * (metal ? 0.9 : 0.28) * open;
    light += vec3(1, 0.95, 0.85) * sphere.a * (metal ? 0.9 : hair ? 0.34 : 0.22) * open;

    float grazing = 1.0 - max(dot(normal, toEye), 0.0);
#ifdef RIM
    float above = smoothstep(-0.35, 0.55, normal.y * 0.6 + normal.x * 0.55 + 0.1);
    float rim = smoothstep(0.50, 0.78, grazing) * above * mix(0.4, 1.0, open);
    light += uRim.rgb * _RimColor.rgb * _RimColor.a * rim * uRim.w * mix(0.5, 1.0, uActor) * (0.35 + own);
#endif
    if (glows) light = mix(own * 1.1, vec3(1, 0.96, 0.82), 0.24 * pow(1.0 - grazing, 3.0));
    light = mix(light, ToAmount(_HitRimColor.rgb) * 1.2, _HitRim * (0.25 + 0.75 * smoothstep(0.2, 0.8, grazing)));
    light *= mix(vec3(0.80, 0.76, 0.95), vec3(1), smoothstep(0.0, 0.9, vSeen.w));
    if (!glows) light *= mix(uLight.rgb, vec3(1), 0.55 * uActor);
    color = vec4(ToScreen(mix(light, uFog.rgb, FogAt(vSeen.xyz))), glows ? 1.0 : _HitRim * 0.3);
#ifdef FADES
    color.a = _AlphaScale;
#endif
}
#endif
#endif
