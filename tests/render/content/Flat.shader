name: Test/Flat
properties: {_Color: "#ffffff", _MainTex: white}
passes:
  - code: |
      #ifdef VERTEX
      out vec4 vColor;
      out vec2 vUv;
      void main() {
          vec3 world, normal;
          Pose(world, normal);
          vColor = aColor * _Color;
          vUv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
          gl_Position = uProjection * uView * vec4(world, 1);
      }
      #else
      in vec4 vColor;
      in vec2 vUv;
      out vec4 color;
      void main() { color = vec4(vColor.rgb * texture(_MainTex, vUv).rgb, 0); }
      #endif
