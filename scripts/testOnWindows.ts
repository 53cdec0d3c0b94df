// Runs the unit tests on Windows' Node under Wine, with the Windows binaries of our dependencies and programs.
// Arguments go to Vitest: `npm run test:windows -- main/export`.
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import * as fs from 'node:fs';
import path from 'node:path';
import { endWine, onDriveC, setUpWine } from './wine.ts';

const root = path.resolve(import.meta.dirname, '..');
const project = onDriveC('project');

const TESTED = ['common/', 'bridge/', 'main/', 'helpers/'];
/** In processes, since a program that one thread starts would hold the pipes that another thread waits for. */
const FOR_WINE = ['--pool=forks', '--maxWorkers=2', '--testTimeout=300000', '--hookTimeout=120000'];
/** What reads and writes the user's files. These tests run a second time in a folder on a network share. */
const TESTED_ON_SHARE = [
  ...['curation', 'export', 'files', 'folders', 'luts', 'organize', 'remote', 'scan'].map(
    (capability) => `main/${capability}/`,
  ),
  // These tests take minutes, and are about processes.
  '--exclude=**/{killed,powerCut}.test.ts',
];
const NOT_COPIED = ['node_modules', 'dist', 'release', '.git'];

const wine = setUpWine();
copyProject();
linkCameraFiles();
installPackages();
const args = process.argv.slice(2);
const namesFiles = args.some((argument) => TESTED.some((folder) => argument.startsWith(folder)));
const exitCode = await runTests([...(namesFiles ? [] : TESTED), ...args]);
const onShare = namesFiles ? 0 : await runTests([...TESTED_ON_SHARE, ...args], makeShare());
endWine(wine);
process.exitCode = exitCode || onShare;

function copyProject(): void {
  const entriesOf = (folder: string) => fs.readdirSync(folder).filter((name) => !NOT_COPIED.includes(name));
  fs.mkdirSync(project, { recursive: true });
  for (const name of entriesOf(project)) fs.rmSync(path.join(project, name), { recursive: true });
  for (const name of entriesOf(root)) {
    fs.cpSync(path.join(root, name), path.join(project, name), { recursive: true });
  }
}

/** The camera files lie beside the project. This links them beside its copy. */
function linkCameraFiles(): void {
  const link = path.join(path.dirname(project), 'shared');
  fs.rmSync(link, { force: true });
  fs.symlinkSync(path.resolve(root, '../shared'), link);
}

function installPackages(): void {
  const lock = fs.readFileSync(path.join(project, 'package-lock.json'));
  const installedLock = path.join(project, 'node_modules', '.installed-lock.json');
  if (fs.existsSync(installedLock) && fs.readFileSync(installedLock).equals(lock)) return;
  console.log('Installing npm packages for Windows…');
  const args = ['ci', '--include=dev', '--os=win32', '--cpu=x64', '--ignore-scripts'];
  execFileSync('npm', args, { cwd: project, stdio: ['ignore', 'ignore', 'inherit'] });
  // Wine takes seconds to load the hundreds of files of this package, for every test file anew.
  const toolkit = 'node_modules/es-toolkit/dist/index.mjs';
  const bundling = [toolkit, '--format', 'esm', '--file', path.join(project, toolkit)];
  execFileSync('node_modules/.bin/rolldown', bundling, { cwd: root, stdio: ['ignore', 'ignore', 'inherit'] });
  fs.writeFileSync(installedLock, lock);
}

/** Wine looks for the network's computers in a folder. */
function makeShare(): string {
  const computer = path.join(wine.env.WINEPREFIX ?? '', 'dosdevices', 'unc', 'nas');
  fs.mkdirSync(path.join(computer, 'photos'), { recursive: true });
  return '\\\\nas\\photos';
}

/** Tests make their files in the folder for temporary ones, which Wine does not take from the environment. */
async function runTests(args: string[], temporary?: string): Promise<number> {
  const setting = `data:text/javascript,process.env.TEMP=${encodeURIComponent(JSON.stringify(temporary))}`;
  const node = [wine.node, ...(temporary ? ['--import', setting] : [])];
  const vitest = ['node_modules/vitest/vitest.mjs', 'run', '--project=unit', ...FOR_WINE];
  // Node under Wine cannot write to a pipe of Linux, so it writes to a file, which is shown as it grows.
  const log = onDriveC('tests.log');
  const output = fs.openSync(log, 'w');
  const tests = spawn(wine.program, [...node, ...vitest, ...args], {
    cwd: project,
    env: { ...wine.env, NO_COLOR: '1', KIVOMA_UNDER_WINE: '1' },
    stdio: ['ignore', output, output],
  });
  spawn('tail', ['--lines=+1', '--follow', `--pid=${tests.pid}`, log], { stdio: 'inherit' });
  const [code] = await once(tests, 'exit');
  return code ?? 1;
}
