#version 300 es
// One triangle that covers the canvas.
out vec2 place;

void main() {
  place = vec2(gl_VertexID & 2, (gl_VertexID << 1) & 2);
  gl_Position = vec4(2.0 * place.x - 1.0, 1.0 - 2.0 * place.y, 0.0, 1.0);
}
