import path from 'node:path';
import { build } from 'vite';

const project = path.resolve(import.meta.dirname, '../..');

/** A module of the windows, by its path in the project, as a script that leaves its exports in a page as `pageScript`. */
export async function bundleForPage(file: string): Promise<string> {
  const lib = { entry: path.join(project, file), formats: ['iife' as const], name: 'pageScript' };
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, minify: false, target: 'chrome150', lib },
  });
  const [bundle] = [result].flat();
  if (!bundle || !('output' in bundle)) throw new Error(`${file} was not bundled`);
  // A driver may run the script in a scope of its own.
  return `${bundle.output[0].code}; void (globalThis.pageScript = pageScript)`;
}
