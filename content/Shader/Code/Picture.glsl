// Surfaces with a texture. Defines: CUT (holes where the texture has none), SWAYS (plants in the wind), FADES
// (_AlphaScale), SHINES (its own light).

#include "Shader/Code/Light.glsl"

#ifdef VERTEX
out vec3 vSeen;
out vec2 vUv;
#ifndef SHINES
out vec2 vLight;
out vec3 vNormal;
#endif
out vec4 vColor;

void main() {
    vec3 world, normal;
    Pose(world, normal);
#ifdef SWAYS
    world.xz += vec2(0.06, 0.03) * sin(uEye.w * 2.0 + world.x * 1.7 + world.z) * max(aPosition.y, 0.0);
#endif
    vec4 seen = uView * vec4(world, 1);
    vSeen = seen.xyz;
#ifndef SHINES
    vLight = LightmapPlace();
    vNormal = normal;
#endif
    vUv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
    vColor = vec4(aColor.rgb, 1) * _Color;
    gl_Position = uProjection * seen;
}
#else
in vec3 vSeen;
in vec2 vUv;
#ifndef SHINES
in vec2 vLight;
in vec3 vNormal;
#endif
in vec4 vColor;
out vec4 color;

void main() {
    vec4 texel = texture(_MainTex, vUv, _MainTex_Bias);
    float cover = texel.a * vColor.a;
#ifdef CUT
    if (cover < 0.5) discard;
#endif
    vec3 own = ToAmount(texel.rgb / max(texel.a, 1e-3) * vColor.rgb);
#ifndef SHINES
    own *= LightAt(vLight, vNormal);
#endif
    color = vec4(ToScreen(mix(own, uFog.rgb, FogAt(vSeen))), 0);
#ifdef FADES
    color.a = cover * _AlphaScale;
#endif
}
#endif
