/** Keeps the computer awake until the returned function is called. Only the desktop shell can do that. */
type BlockSleep = () => () => void;

let blockSleep: BlockSleep = () => () => {};

export function setSleepBlocker(replacement: BlockSleep): void {
  blockSleep = replacement;
}

/**
 * For work that goes on while nobody is there: the computer doesn't go to sleep until the result is disposed of. The
 * display may.
 */
export const stayAwake = (): Disposable => ({ [Symbol.dispose]: blockSleep() });
