// Colours are stored as a screen shows them; light is added up as amounts, the square of that.

vec3 ToAmount(vec3 color) { return color * color; }
vec3 ToScreen(vec3 amount) { return sqrt(max(amount, 0.0)); }

float FogAt(vec3 seen) {  // 0 to 1
    float distance = -seen.z;
    if (uFog.w < 0.5) return 0.0;
    if (uFog.w > 1.5) return 1.0 - exp(-3.0 * distance / uFogRange.y);
    return smoothstep(uFogRange.x, uFogRange.y, distance);
}
