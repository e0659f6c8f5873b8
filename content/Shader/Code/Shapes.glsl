// Pictures that hang in the air. aNormal leads from a place to the corner of its picture, as the camera sees it;
// of a ribbon it runs along it. aLook: second colour, light that is added.

#ifdef VERTEX
layout(location = 6) in vec4 aKind;  // 1 = two colours; 1 = a ribbon; how much nearer it counts
out vec2 vUv;
out vec4 vFirst, vSecond;
out float vRamp;

void main() {
    vec4 seen = uView * vec4(aPosition, 1);
    vec2 way = aNormal.xy;
    if (aKind.y > 0.5) {
        way = (uView * vec4(aNormal, 0)).xy;
        way = vec2(way.y, -way.x) * (length(aNormal) / max(length(way), 1e-5));
    }
    seen.xy += way;
    vUv = aUv;
    vFirst = aColor * _Color;
    vSecond = vec4(aLook.rgb * _Color.rgb, aLook.a);
    vRamp = aKind.x;
    gl_Position = uProjection * seen;
    vec4 near = uProjection * (seen + vec4(0, 0, (aKind.z - 0.5) * 8.0, 0));
    if (near.w > 0.05) gl_Position.z = near.z / near.w * gl_Position.w;
}
#else
in vec2 vUv;
in vec4 vFirst, vSecond;
in float vRamp;
out vec4 color;

void main() {
    vec4 texel = texture(_MainTex, vUv);
    vec3 own = texel.rgb * vFirst.rgb;
    if (vRamp > 0.5) {
        float grey = texel.r / max(texel.a, 1e-3);
        vec3 core = mix(vFirst.rgb, vec3(1, 0.99, 0.94), 0.92);
        own = mix(mix(vSecond.rgb, vFirst.rgb, min(grey * 2.0, 1.0)), core, max(grey * 2.0 - 1.0, 0.0)) * texel.a;
    }
    color = vec4(own, texel.a * (1.0 - vSecond.a)) * vFirst.a;
}
#endif
