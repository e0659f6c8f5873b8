// Floors: a texture that repeats, darker towards the sides, with the shadows of the projector.

#include "Shader/Code/Light.glsl"

#ifdef VERTEX
out vec3 vSeen, vWorld, vShadow;
out vec2 vUv, vLight;
out vec3 vNormal;

void main() {
    Pose(vWorld, vNormal);
    vLight = LightmapPlace();
    vec4 seen = uView * vec4(vWorld, 1);
    vSeen = seen.xyz;
    vShadow = (uShadow * vec4(vWorld, 1)).xyz;
    vUv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
    gl_Position = uProjection * seen;
}
#else
in vec3 vSeen, vWorld, vShadow;
in vec2 vUv, vLight;
in vec3 vNormal;
out vec4 color;

void main() {
    vec3 own = ToAmount(texture(_MainTex, vUv, _MainTex_Bias).rgb * _Color.rgb);
    own *= smoothstep(9.0, 2.5, abs(vWorld.x - uEye.x)) * 0.35 + 0.65;
    vec3 seen = ToScreen(mix(own * LightAt(vLight, vNormal), uFog.rgb, FogAt(vSeen)));
    color = vec4(mix(seen, uShadowColor.rgb, uShadowColor.a * ShadowAt(vShadow) * MovingShadows(vLight)), 0);
}
#endif
