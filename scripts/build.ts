// Builds the application into dist/: the main process, the script that runs before every page, the pages.
import path from 'node:path';
import react from '@vitejs/plugin-react';
import { build, type InlineConfig } from 'vite';

const root = path.resolve(import.meta.dirname, '..');
const shared: InlineConfig = { configFile: false, logLevel: 'warn' };

export const mainProcess: InlineConfig = {
  ...shared,
  root,
  ssr: { target: 'node' },
  build: {
    ssr: 'main/main.ts',
    outDir: 'dist/main',
    target: 'node24',
    sourcemap: true,
    minify: false,
    rolldownOptions: { external: ['electron'], output: { format: 'es', entryFileNames: 'main.js' } },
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
    rolldownOptions: { input: { main: path.join(root, 'windows/main.html') } },
  },
};

export const buildAll = () => Promise.all([mainProcess, preload, pages].map((config) => build(config)));

if (import.meta.main) await buildAll();
