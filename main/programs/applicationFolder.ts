import path from 'node:path';

/** Holds package.json. Both this file and the built dist/main/main.js lie two folders below. */
export const applicationFolder = path.resolve(import.meta.dirname, '../..');

/** The script of one of our own helper programs: built, it lies beside main.js. */
export function helperScript(name: string): string {
  if (import.meta.filename.endsWith('.ts'))
    return path.join(applicationFolder, 'helpers', name, `${name}.ts`);
  return path.join(import.meta.dirname, `${name}.js`);
}
