name: Effect/Shadow
passes:
  - blend: alpha
    code: |
      #ifdef VERTEX
      out vec2 vUv;
      void main() {
          vec3 world, normal;
          Pose(world, normal);
          vUv = aUv * 2.0 - 1.0;
          gl_Position = uProjection * uView * vec4(world, 1);
      }
      #else
      in vec2 vUv;
      out vec4 color;
      void main() { color = vec4(uShadowColor.rgb, uShadowColor.a * smoothstep(1.0, 0.7, length(vUv))); }
      #endif
