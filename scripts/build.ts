// Builds the application into dist/: the main process, the script that runs before every page, the pages,
// and the page for phones.
import { existsSync, globSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import path from 'node:path';
import react from '@vitejs/plugin-react';
import { build, type InlineConfig, type Plugin } from 'vite';
import manifest from '../package.json' with { type: 'json' };
import { writeLensDatabase } from './lensDatabase.ts';
import { singleDocument } from './singleDocument.ts';

const root = path.resolve(import.meta.dirname, '..');
const shared: InlineConfig = { configFile: false, logLevel: 'warn' };

/** A helper program begins in the file that is named like its folder: helpers/<name>/<name>.ts. */
const helperPrograms = globSync('helpers/*/*.ts', { cwd: root })
  .filter((file) => path.basename(file, '.ts') === path.basename(path.dirname(file)))
  .map((file) => path.join(root, file));

/** Copies the decoder of JPEG XL, whose package is not part of the installers. */
const jpegXlDecoder: Plugin = {
  name: 'jpeg-xl-decoder',
  generateBundle() {
    const source = readFileSync(createRequire(import.meta.url).resolve('icodec/jxl-dec.wasm'));
    this.emitFile({ type: 'asset', fileName: 'jxl-dec.wasm', source });
  },
};

/** With the helper programs that it starts, each a file beside main.js. */
export const mainProcess: InlineConfig = {
  ...shared,
  root,
  plugins: [jpegXlDecoder],
  // Only `dependencies` travel in the installers as packages; all others are bundled.
  ssr: { noExternal: true, external: Object.keys(manifest.dependencies) },
  build: {
    ssr: true,
    outDir: 'dist/main',
    target: 'node24',
    sourcemap: true,
    minify: false,
    rolldownOptions: {
      input: [
        'main/entry.ts',
        'main/main.ts',
        'main/remote/listing/catalogReader.ts',
        'main/scan/walker.ts',
        'main/store/checkpointer.ts',
        'main/store/files/listingReader.ts',
        'main/store/folders/copyFinder.ts',
        'main/store/inspector.ts',
        'main/store/marks/marksReader.ts',
        ...helperPrograms,
      ],
      external: ['electron'],
      // Code looks for the helper programs beside its own file, also when it was put into a shared chunk.
      output: { format: 'es', entryFileNames: '[name].js', chunkFileNames: '[name]-[hash].js' },
    },
  },
};

export const preload: InlineConfig = {
  ...shared,
  root,
  build: {
    ssr: 'bridge/preload/preload.ts',
    outDir: 'dist/preload',
    target: 'node24',
    minify: false,
    rolldownOptions: { external: ['electron'], output: { format: 'cjs', entryFileNames: 'preload.cjs' } },
  },
};

export const pages: InlineConfig = {
  ...shared,
  root: path.join(root, 'windows'),
  base: './',
  plugins: [react()],
  build: {
    outDir: path.join(root, 'dist/windows'),
    emptyOutDir: true,
    target: 'chrome150',
    rolldownOptions: {
      input: globSync('windows/*.html', { cwd: root }).map((page) => path.join(root, page)),
    },
  },
};

/** The one document that the server sends to phones, whose browsers are not ours to choose. */
export const phonePage: InlineConfig = {
  ...shared,
  root: path.join(root, 'phone'),
  plugins: [singleDocument()],
  build: {
    outDir: path.join(root, 'dist/phone'),
    emptyOutDir: true,
    target: ['safari16.4', 'ios16.4', 'chrome111', 'firefox121'],
    modulePreload: false,
  },
};

/** Its modification time is when the last complete build began. */
const stamp = path.join(root, 'dist/built');

export async function buildAll(): Promise<void> {
  const start = new Date();
  rmSync(stamp, { force: true });
  writeLensDatabase();
  await Promise.all([mainProcess, preload, pages, phonePage].map((config) => build(config)));
  writeFileSync(stamp, '');
  utimesSync(stamp, start, start);
}

export async function buildWhenChanged(): Promise<void> {
  if (!existsSync(stamp)) return buildAll();
  const builtAt = statSync(stamp).mtimeMs;
  // The folders are looked at too: a file that was removed or renamed shows only there.
  const sources = globSync(
    [
      '{common,bridge,main,helpers,windows,phone}/**',
      'package-lock.json',
      'scripts/{build,singleDocument}.ts',
    ],
    {
      cwd: root,
    },
  );
  if (sources.some((source) => statSync(path.join(root, source)).mtimeMs > builtAt)) await buildAll();
}

if (import.meta.main) await buildAll();
