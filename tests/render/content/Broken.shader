name: Test/Broken
passes:
  - code: |
      #ifdef VERTEX
      void main() { gl_Position = vec4(0, 0, 0, 1); }
      #else
      out vec4 color;
      void main() { color = vec4(missing, 1); }
      #endif
