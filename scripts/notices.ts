// Writes the notices of all npm packages that the application contains: those installed beside it and those
// bundled into its code. To be run when packages come, go or change: node scripts/notices.ts
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { build, type InlineConfig } from 'vite';
import { mainProcess, pages, phonePage } from './build.ts';

const root = path.resolve(import.meta.dirname, '..');
const read = (file: string) => readFileSync(path.join(root, file), 'utf8');

export async function writeNotices(): Promise<void> {
  const bundled = await Promise.all([mainProcess, pages, phonePage].map(bundledPackages));
  const names = new Set(['electron', ...installedPackages(), ...bundled.flat()]);
  const notices = [...names].sort().map(noticeOf);
  writeFileSync(path.join(root, 'bin/notices/COPYING.Dependencies'), notices.join('\n\n'));
}

/** What npm has installed here for the running application, on this system. */
function installedPackages(): string[] {
  const installed: { packages: Record<string, { dev?: boolean; devOptional?: boolean }> } = JSON.parse(
    read('node_modules/.package-lock.json'),
  );
  return Object.entries(installed.packages)
    .filter(([, { dev, devOptional }]) => !dev && !devOptional)
    .map(([folder]) => folder.replace('node_modules/', ''));
}

async function bundledPackages(part: InlineConfig): Promise<string[]> {
  const fileName = 'licences.json';
  const built = await build({ ...part, build: { ...part.build, write: false, license: { fileName } } });
  const files = 'output' in built ? built.output : [];
  const list = files.find((file) => file.fileName === fileName);
  if (list?.type !== 'asset') throw new Error('The build did not say which packages it contains');
  const packages: { name: string }[] = JSON.parse(list.source.toString());
  return packages.map(({ name }) => name);
}

function noticeOf(name: string): string {
  const folder = `node_modules/${name}`;
  const { version, license }: { version: string; license: string } = JSON.parse(
    read(`${folder}/package.json`),
  );
  // A package of prebuilt libraries has no licence file: its read-me lists the licences.
  const [file] = ['LICEN[CS]E*', '{README,readme}.md'].flatMap((name) =>
    globSync(name, { cwd: path.join(root, folder) }),
  );
  const title = `${name} ${version} (${license})`;
  return `${title}\n${'='.repeat(title.length)}\n\n${read(`${folder}/${file}`).trim()}\n`;
}

if (import.meta.main) await writeNotices();
