import path from 'node:path';
import { build } from 'vite';

/** A script that gives a page the windows' own functions for large buffers, as the global `pixelTransfer`. */
export async function pixelTransferScript(): Promise<string> {
  const entry = path.resolve(import.meta.dirname, '../../windows/platform/pixelTransfer.ts');
  const built = await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, target: 'esnext', lib: { entry, name: 'pixelTransfer', formats: ['iife'] } },
  });
  const [first] = [built].flat();
  if (!first || !('output' in first)) throw new Error('The build made no script');
  return `${first.output[0].code}; window.pixelTransfer = pixelTransfer;`;
}
