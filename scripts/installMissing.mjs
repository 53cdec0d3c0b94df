// Installs what this machine lacks: the npm packages, and on Debian the programs that the application works with.
// It runs before every command, on whatever Node the system has (18 or newer), so it needs nothing but Node.
// With `--insist` it fails when a program stays missing; without, it only says so.
import { execSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { separateGlib } from './separateGlib.mjs';

const root = path.resolve(path.dirname(fileURLToPath(import.meta.url)), '..');

const programs = [
  { names: ['ffmpeg'], debianPackage: 'ffmpeg' },
  { names: ['exiftool'], debianPackage: 'libimage-exiftool-perl' },
];
if (process.platform === 'linux') {
  programs.push({ names: ['chromium', 'chromium-browser', 'google-chrome'], debianPackage: 'chromium' });
}

installNpmPackages();
if (process.platform === 'linux') adaptSharp();
installPrograms();

function installNpmPackages() {
  if (arePackagesCurrent()) return;
  console.log('Installing npm packages…');
  // npm leaves out binaries that are too new for the Node it runs on, so it runs on ours. That comes into a folder of
  // its own first, since npm deletes the packages before it installs them.
  const folder = mkdtempSync(path.join(tmpdir(), 'kivoma-node-'));
  const ours = path.join(folder, 'node_modules/node/bin', process.platform === 'win32' ? 'node.exe' : 'node');
  const { node: version } = readJson('package.json').devDependencies;
  const manifest = { dependencies: { node: version }, allowScripts: { node: true } };
  writeFileSync(path.join(folder, 'package.json'), JSON.stringify(manifest));
  const npm = (node, args, cwd) =>
    run(`"${node}" "${process.env.npm_execpath}" ${args} --loglevel=error`, cwd);
  try {
    npm(process.execPath, 'install --ignore-scripts=false --no-audit --no-fund', folder);
    // npm 10 ignores `allowScripts` and would compile better-sqlite3. Only the package "node" needs its script.
    npm(ours, 'ci --include=dev --ignore-scripts');
    npm(ours, 'rebuild node --ignore-scripts=false');
  } finally {
    rmSync(folder, { recursive: true, maxRetries: 5 });
  }
}

/** Who installed them by hand, on an older Node, may lack binaries. */
function arePackagesCurrent() {
  if (changedAt('node_modules/.package-lock.json') < changedAt('package-lock.json')) return false;
  const binaries = Object.entries(readJson('package-lock.json').packages).filter(
    ([, { os, cpu, libc = ['glibc'] }]) =>
      os?.includes(process.platform) && cpu?.includes(process.arch) && libc.includes('glibc'),
  );
  return ['node_modules/node/bin/node', ...binaries.map(([folder]) => folder)].every((file) =>
    existsSync(path.join(root, file)),
  );
}

function adaptSharp() {
  try {
    separateGlib(path.join(root, 'node_modules'));
  } catch (error) {
    // The packages may belong to another user, for example.
    console.error(
      `Electron will keep decoded pictures in memory, since sharp can't be adapted: ${error.message}`,
    );
  }
}

function installPrograms() {
  const packages = missingPrograms().map(({ debianPackage }) => debianPackage);
  if (packages.length === 0) return;
  const install = `apt-get install -y ${packages.join(' ')}`;
  const isDebian = existsSync('/etc/debian_version');
  if (isDebian) runAsRoot('apt-get update', install);

  const missing = missingPrograms().map(({ names }) => names[0]);
  if (missing.length === 0) return;
  const command = isDebian ? `: sudo apt-get update && sudo ${install}` : ' with your package manager.';
  console.error(`Please install ${missing.join(', ')}${command}`);
  if (process.argv.includes('--insist')) process.exit(1);
}

/** Where this would need a password, nothing runs. */
function runAsRoot(...commands) {
  const asRoot = process.getuid() === 0 ? '' : 'sudo -n ';
  try {
    for (const command of commands) run(`${asRoot}env DEBIAN_FRONTEND=noninteractive ${command} -q`);
  } catch {
    // The caller reports what is still missing.
  }
}

function missingPrograms() {
  return programs.filter(({ names }) => !names.some(isOnPath));
}

function isOnPath(name) {
  const file = process.platform === 'win32' ? `${name}.exe` : name;
  return (process.env.PATH ?? '').split(path.delimiter).some((folder) => existsSync(path.join(folder, file)));
}

function changedAt(file) {
  return statSync(path.join(root, file), { throwIfNoEntry: false })?.mtimeMs ?? 0;
}

function readJson(file) {
  return JSON.parse(readFileSync(path.join(root, file), 'utf8'));
}

function run(command, cwd = root) {
  execSync(command, { cwd, stdio: ['ignore', 'inherit', 'inherit'] });
}
