# A part of a disc that opens towards the viewer's side of its plane. The offset of _MainTex tells how wide.
name: Effect/Sector
properties:
  _Color: "#ffffff"
  _Fill: "#ff5a4a"
  _Dark: "#ff2c50"
  _MainTex: white
passes:
  - blend: alpha
    cull: none
    code: |
      #ifdef VERTEX
      out vec2 vAt;
      void main() {
          vec3 world, normal;
          Pose(world, normal);
          vAt = aUv * 2.0 - 1.0;
          gl_Position = uProjection * uView * vec4(world, 1);
      }
      #else
      in vec2 vAt;
      out vec4 color;
      void main() {
          float part = _MainTex_ST.w > 0.0 ? min(_MainTex_ST.w, 1.0) : 0.2;
          float open = part * 3.14159, away = length(vAt), pixel = max(fwidth(away), 1e-4);
          float side = abs(vAt.x) * cos(open) - vAt.y * sin(open);
          if (open > 1.5708 && vAt.y > 0.0) side = -1.0;
          if (part > 0.999) side = -1.0;
          float outside = max(away - 0.98, side);
          float arcs = min(abs(away - 0.45), abs(away - 0.72)) - 0.012;
          float rim = 1.0 - smoothstep(0.0, pixel, -outside - 0.03);
          float line = max(rim, 0.85 * (1.0 - smoothstep(0.0, pixel, arcs)));
          vec3 own = mix(mix(_Dark.rgb, _Fill.rgb, away), vec3(1, 0.97, 0.94), line);
          float pure = 1.0 - min(_Color.r, min(_Color.g, _Color.b));  // a pure colour takes the place of its own
          own = mix(own, vec3(max(own.r, max(own.g, own.b))), pure);
          float cover = 1.0 - smoothstep(-pixel, 0.0, outside);
          color = vec4(own * _Color.rgb, cover * mix(0.55, 1.0, line) * _Color.a);
      }
      #endif
