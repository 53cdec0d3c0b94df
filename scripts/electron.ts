// Finds what runs the built application: Electron, or on Linux the local shell where Electron can't be fetched.
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { downloadArtifact } from '@electron/get';

const root = path.resolve(import.meta.dirname, '..');
const electron = path.join(root, 'node_modules/electron');
const lastFailure = path.join(root, 'node_modules/.cache/electron-out-of-reach');
const day = 24 * 60 * 60 * 1000;

/** Starts the built application, in the shell that ELECTRON_OVERRIDE_DIST_PATH names or in the best one here. */
export async function startApplication(args: string[]): Promise<ChildProcess> {
  if (!process.env.ELECTRON_OVERRIDE_DIST_PATH) await prepareShell();
  // For root, Electron starts only without its sandbox.
  const forRoot = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
  const command = [path.join(electron, 'cli.js'), ...forRoot, root, ...args];
  return spawn(process.execPath, command, { stdio: 'inherit' });
}

/** The local shell runs on Linux only. Elsewhere a failed download ends the start, and the next start tries again. */
async function prepareShell(): Promise<void> {
  if (process.platform === 'linux') {
    if (!(await fetchElectronDaily()))
      process.env.ELECTRON_OVERRIDE_DIST_PATH = path.join(root, 'local-shell');
  } else if (!(await fetchElectron())) {
    console.error('Electron could not be fetched, for the reason above. Check the network and start again.');
    process.exit(1);
  }
}

/** Fetches Electron if it is missing. Where that failed, it is tried again a day later. */
async function fetchElectronDaily(): Promise<boolean> {
  const failedAt = statSync(lastFailure, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  if (Date.now() - failedAt < day) return existsSync(path.join(electron, 'path.txt'));
  if (await fetchElectron()) return true;
  console.log('Electron can not be fetched here: the local shell takes its place for a day.');
  mkdirSync(path.dirname(lastFailure), { recursive: true });
  writeFileSync(lastFailure, '');
  return false;
}

/** Whether Electron is here, after fetching it if it was not. */
export async function fetchElectron(): Promise<boolean> {
  if (existsSync(path.join(electron, 'path.txt'))) return true;
  if (process.platform === 'linux' && !(await isReachable())) return false;
  return installElectron();
}

/** Fetches the small list of checksums first, so that a closed network costs five seconds at most. */
async function isReachable(): Promise<boolean> {
  const { version } = JSON.parse(readFileSync(path.join(electron, 'package.json'), 'utf8'));
  const downloadOptions = { signal: AbortSignal.timeout(5000), quiet: true };
  return downloadArtifact({ isGeneric: true, artifactName: 'SHASUMS256.txt', version, downloadOptions }).then(
    () => true,
    () => false,
  );
}

function installElectron(): boolean {
  console.log('Fetching Electron…');
  // On Apple silicon, an Intel Node has installed the packages for Intel, which only an Electron for Intel can load.
  const env = { ...process.env, npm_config_arch: process.arch };
  const install = [path.join(electron, 'install.js')];
  return spawnSync(process.execPath, install, { stdio: 'inherit', env }).status === 0;
}
