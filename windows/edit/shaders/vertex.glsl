// Finds the place in the source that each corner of the output shows. Both count from the top left, 0 to 1.

in vec2 aPos;
in vec2 aUV;
out vec2 vUV;

// The part of the edited picture that this draw covers: x, y, w, h. A negative height draws it upside down.
uniform vec4 uRegion;
uniform mat3 uPerspective;
uniform vec4 uCropRect;
uniform mat2 uSampleMatrix;

void main() {
  vec2 centred = uRegion.xy + aUV * uRegion.zw - 0.5;
  vec3 projected = uPerspective * vec3(centred, 1.0);
  vec2 cropped = (projected.xy / projected.z + 0.5) * uCropRect.zw + uCropRect.xy - 0.5;
  vUV = uSampleMatrix * cropped + 0.5;
  // With this w the GPU interpolates vUV projectively. With 1, a keystone would kink lines along the diagonal.
  gl_Position = vec4(aPos, 0.0, 1.0) / projected.z;
}
