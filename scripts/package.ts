// Makes the installers for this system in release/. Arguments are electron-builder's.
import { execFileSync } from 'node:child_process';
import { buildAll } from './build.ts';
import { fetchElectron } from './electron.ts';
import { writeNotices } from './notices.ts';

if (!(await fetchElectron())) {
  console.error('No installers without Electron: run this on a machine that can fetch it.');
  process.exit(1);
}
await buildAll();
await writeNotices();
execFileSync(process.execPath, ['node_modules/electron-builder/cli.js', ...process.argv.slice(2)], {
  stdio: 'inherit',
});
