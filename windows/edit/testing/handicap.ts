/*
 * Makes the browser's graphics calls fail or answer as on a weaker machine. It replaces methods on
 * prototypes that the whole page shares, so contexts created elsewhere are affected too. Each
 * replacement registers its own undoing on a stack, which the caller receives and has to dispose
 * before anything else can count on the real behaviour.
 */
import type { Handicap } from './rendererScript.ts';

type Method = (...args: unknown[]) => unknown;

/** Puts a function between a method and its callers, until the stack is disposed. */
export function intercept(
  stack: DisposableStack,
  owner: object,
  name: string,
  between: (original: Method, args: unknown[], self: unknown) => unknown,
): void {
  const original: Method = Reflect.get(owner, name);
  Reflect.set(owner, name, function (this: unknown, ...args: unknown[]) {
    return between(original.bind(this), args, this);
  });
  // A stack undoes in reverse order, so a method that was intercepted twice ends up as it was
  // before the first time.
  stack.defer(() => Reflect.set(owner, name, original));
}

export function applyHandicap(handicap: Handicap): Disposable {
  const stack = new DisposableStack();
  const gl2 = WebGL2RenderingContext.prototype;
  for (const gl of handicap.maxSize ? [gl2, WebGLRenderingContext.prototype] : []) {
    intercept(stack, gl, 'getParameter', (get, [name]) =>
      name === gl.MAX_TEXTURE_SIZE ? handicap.maxSize : get(name),
    );
  }
  for (const canvas of handicap.hasNoWebGL2 ? [OffscreenCanvas, HTMLCanvasElement] : []) {
    intercept(stack, canvas.prototype, 'getContext', (get, args) =>
      args[0] === 'webgl2' ? null : get(...args),
    );
  }
  // Like a real failure, a texture of no width sets the error flag and nothing else.
  intercept(stack, gl2, 'texStorage3D', (allocate, args) => {
    const fails = handicap.isOutOfMemory || (handicap.refusesRgb16 && args[2] === gl2.RGB16UI);
    // Argument 2 is the internal format and argument 3 the width, and a width of 0 makes WebGL
    // report an invalid value.
    return allocate(...(fails ? args.with(3, 0) : args));
  });
  intercept(stack, gl2, 'drawArrays', (draw, args, gl) => {
    if (handicap.losesContextAtDraw && gl instanceof WebGL2RenderingContext) {
      gl.getExtension('WEBGL_lose_context')?.loseContext();
    }
    return draw(...args);
  });
  return stack;
}
