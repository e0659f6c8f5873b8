#ifdef VERTEX
out vec2 vUv;
void main() {
    vUv = aUv;
    gl_Position = vec4(aPosition, 1);
}
#else
in vec2 vUv;
out vec4 color;
void main() {
    color = texture(_MainTex, vUv);
#if defined(BRIGHT)
    color.rgb = clamp(color.rgb - _colorThreshold.rgb, 0.0, 1.0);
#elif defined(BLUR)
    vec2 side = _offsets.xy / vec2(textureSize(_MainTex, 0));
    color *= 0.4;
    color += (texture(_MainTex, vUv + side) + texture(_MainTex, vUv - side)) * 0.2;
    color += (texture(_MainTex, vUv + side * 2.0) + texture(_MainTex, vUv - side * 2.0)) * 0.1;
#else
    color.rgb += texture(_BlurTex, vUv).rgb * _bloomColor.rgb * _bloomFactor;
#endif
}
#endif
