// Installs what this machine lacks: the npm packages, and on Debian the programs that the application works with.
// It runs before every command, on whatever Node the system has (18 or newer), so it needs nothing but Node.
// With `--insist` it fails when a program stays missing; without, it only says so.
import { execSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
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
  const isCurrent = changedAt('node_modules/.package-lock.json') >= changedAt('package-lock.json');
  if (isCurrent && existsSync(path.join(root, 'node_modules/node/bin/node'))) return;
  console.log('Installing npm packages…');
  // npm must not run on our own Node, which it is about to delete. For this script, node.cmd sees to that.
  const { npm_node_execpath: npmNode, npm_execpath: npmScript } = process.env;
  const npm = npmNode && npmScript && !isOurs(npmNode) ? `"${npmNode}" "${npmScript}"` : 'npm';
  // npm 10 ignores `allowScripts` and would compile better-sqlite3. Only the package "node" needs its script.
  run(`${npm} ci --include=dev --ignore-scripts --loglevel=error`);
  run(`${npm} rebuild node --ignore-scripts=false --loglevel=error`);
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

function isOurs(program) {
  return program.startsWith(path.join(root, 'node_modules'));
}

function changedAt(file) {
  return statSync(path.join(root, file), { throwIfNoEntry: false })?.mtimeMs ?? 0;
}

function run(command) {
  const folders = (process.env.PATH ?? '').split(path.delimiter).filter((folder) => !isOurs(folder));
  const env = { ...process.env, PATH: folders.join(path.delimiter) };
  execSync(command, { cwd: root, env, stdio: ['ignore', 'inherit', 'inherit'] });
}
