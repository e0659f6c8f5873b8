name: Test/Image
properties: {_Factor: 1, _Other: white, _MainTex: white}
passes:
  - code: |
      #ifdef VERTEX
      out vec2 vUv;
      void main() {
          vUv = aUv;
          gl_Position = vec4(aPosition, 1);
      }
      #else
      in vec2 vUv;
      out vec4 color;
      void main() { color = vec4(texture(_MainTex, vUv).gbr * _Factor, 1); }
      #endif
