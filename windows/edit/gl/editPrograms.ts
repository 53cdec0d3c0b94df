import { fragmentShaderWith, SHADER_FEATURES, type ShaderFeature, VERT_SRC } from '../shaders/shaderText.ts';
import type { GL } from './context.ts';
import { createWebGLProgramAsync, programUser, type UniformValues } from './program.ts';

type EditProgram = (values: UniformValues) => void;

/** The edit program of one context, built once for each set of features that is drawn with. */
export class EditPrograms {
  readonly #gl: GL;
  readonly #signal: AbortSignal;
  readonly #builds = new Map<string, Promise<EditProgram>>();
  /** Those with the fewest features first. */
  readonly #ready: { features: readonly ShaderFeature[]; program: EditProgram }[] = [];

  /** The signal tells that the context is gone. */
  constructor(gl: GL, signal: AbortSignal) {
    this.#gl = gl;
    this.#signal = signal;
  }

  /** Without an argument, builds the program that can draw everything. */
  build(features: readonly ShaderFeature[] = SHADER_FEATURES): Promise<EditProgram> {
    const build = this.#builds.get(features.join()) ?? this.#link(features);
    this.#builds.set(features.join(), build);
    return build;
  }

  /**
   * For a draw that can't wait: the program with the fewest features that is ready and suffices. The one that fits
   * exactly is built meanwhile.
   */
  readyFor(features: readonly ShaderFeature[]): EditProgram | undefined {
    if (!this.#builds.has(features.join())) {
      this.build(features).catch((error) => {
        if (!this.#signal.aborted) console.error('[EditMode] program link failed:', error);
      });
    }
    return this.#ready.find((ready) => features.every((name) => ready.features.includes(name)))?.program;
  }

  async #link(features: readonly ShaderFeature[]): Promise<EditProgram> {
    const linked = await createWebGLProgramAsync(
      this.#gl,
      VERT_SRC,
      fragmentShaderWith(features),
      this.#signal,
    );
    const program = programUser(this.#gl, linked);
    this.#ready.push({ features, program });
    this.#ready.sort((a, b) => a.features.length - b.features.length);
    return program;
  }
}
