import { delay } from 'es-toolkit';
import { type GL, isWebGL2, throwIfLost } from './context.ts';
import { glsl300to100 } from './glsl300to100.ts';

/** Every program has its attributes in the same places, so that one quad serves all. */
const POSITION = 0;
const COORDINATE = 1;
const POLL_MS = 16;

/**
 * Builds a program from GLSL ES 3.00, which is rewritten for WebGL 1. The window stays responsive where the driver
 * compiles in parallel. Fails with the compiler's log, on abort, and when the context is lost.
 */
export async function createWebGLProgramAsync(
  gl: GL,
  vertexText: string,
  fragmentText: string,
  signal?: AbortSignal,
): Promise<WebGLProgram> {
  const parallel = gl.getExtension('KHR_parallel_shader_compile');
  const program = gl.createProgram();
  const shaders = [compileShader(gl, 'vertex', vertexText), compileShader(gl, 'fragment', fragmentText)];
  const isBusy = () => parallel && gl.getProgramParameter(program, parallel.COMPLETION_STATUS_KHR) === false;
  try {
    throwIfLost(gl);
    linkProgram(gl, program, shaders);
    while (isBusy() && !signal?.aborted) await delay(POLL_MS);
    signal?.throwIfAborted();
    if (gl.getProgramParameter(program, gl.LINK_STATUS)) return program;

    throwIfLost(gl);
    const logs = [
      ...shaders.map((shader) => shader && gl.getShaderInfoLog(shader)),
      gl.getProgramInfoLog(program),
    ];
    throw new Error(logs.filter(Boolean).join('\n') || 'WebGL program link failed');
  } catch (error) {
    gl.deleteProgram(program);
    throw error;
  } finally {
    for (const shader of shaders) gl.deleteShader(shader);
  }
}

/** Only begins the work: asking how it went would wait for it. */
function compileShader(gl: GL, type: 'vertex' | 'fragment', text: string): WebGLShader | null {
  const shader = gl.createShader(type === 'vertex' ? gl.VERTEX_SHADER : gl.FRAGMENT_SHADER);
  if (!shader) return null;
  gl.shaderSource(shader, isWebGL2(gl) ? text : glsl300to100(text, type));
  gl.compileShader(shader);
  return shader;
}

function linkProgram(gl: GL, program: WebGLProgram | null, shaders: (WebGLShader | null)[]): void {
  if (!program || !shaders.every((shader) => shader !== null)) {
    throw new Error('Unable to allocate WebGL program');
  }
  for (const shader of shaders) gl.attachShader(program, shader);
  gl.bindAttribLocation(program, POSITION, 'aPos');
  gl.bindAttribLocation(program, COORDINATE, 'aUV');
  gl.linkProgram(program);
}

/** Four corners for a triangle strip, each as x, y, u, v. The top of the target has v = 0. */
export function bindQuad(gl: GL): void {
  const corners = new Float32Array([-1, -1, 0, 1, 1, -1, 1, 1, -1, 1, 0, 0, 1, 1, 1, 0]);
  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
  gl.bufferData(gl.ARRAY_BUFFER, corners, gl.STATIC_DRAW);
  gl.enableVertexAttribArray(POSITION);
  gl.vertexAttribPointer(POSITION, 2, gl.FLOAT, false, 16, 0);
  gl.enableVertexAttribArray(COORDINATE);
  gl.vertexAttribPointer(COORDINATE, 2, gl.FLOAT, false, 16, 8);
}

export type UniformValues = Readonly<Record<string, number | Iterable<number>>>;

/** Answers a function that makes the program current and sets, of the given values, those that it uses. */
export function programUser(gl: GL, program: WebGLProgram): (values: UniformValues) => void {
  const count: number = gl.getProgramParameter(program, gl.ACTIVE_UNIFORMS);
  const uniforms = Array.from({ length: count }, (_, index) => gl.getActiveUniform(program, index))
    .filter((uniform) => uniform !== null)
    .map(({ name, type }) => ({ name, type, location: gl.getUniformLocation(program, name) }));
  return (values) => {
    gl.useProgram(program);
    for (const { name, type, location } of uniforms) {
      const value = values[name];
      if (value === undefined) throw new Error(`The shader's ${name} has no value`);
      setUniform(gl, type, location, typeof value === 'number' ? [value] : [...value]);
    }
  };
}

function setUniform(gl: GL, type: GLenum, location: WebGLUniformLocation | null, numbers: number[]): void {
  if (type === gl.FLOAT) gl.uniform1fv(location, numbers);
  else if (type === gl.FLOAT_VEC2) gl.uniform2fv(location, numbers);
  else if (type === gl.FLOAT_VEC3) gl.uniform3fv(location, numbers);
  else if (type === gl.FLOAT_VEC4) gl.uniform4fv(location, numbers);
  else if (type === gl.FLOAT_MAT2) gl.uniformMatrix2fv(location, false, numbers);
  else if (type === gl.FLOAT_MAT3) gl.uniformMatrix3fv(location, false, numbers);
  // What remains are samplers.
  else gl.uniform1iv(location, numbers);
}
