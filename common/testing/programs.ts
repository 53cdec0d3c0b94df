// Programs that tests write themselves, for the product to start by their paths on every system.
import { execFileSync } from 'node:child_process';
import {
  copyFileSync,
  existsSync,
  linkSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { createRequire } from 'node:module';
import path from 'node:path';
import { isWindows } from './platforms.ts';

/** Windows starts no scripts. There, each program is a copy of this launcher, which runs the script beside itself. */
const launcher = isWindows ? await makeLauncher() : '';

/**
 * Makes a program that runs a CommonJS script, which gets the arguments from `process.argv[2]` on. Answers where it
 * lies: on Windows its name ends with ".exe". A program that is there already gets the new script.
 */
export function writeProgram(filePath: string, script: string): string {
  const program = isWindows && !filePath.endsWith('.exe') ? `${filePath}.exe` : filePath;
  const scriptPath = `${program}.cjs`;
  mkdirSync(path.dirname(program), { recursive: true });
  writeFileSync(scriptPath, script);
  if (!isWindows)
    writeFileSync(program, `#!/bin/sh\nexec '${process.execPath}' '${scriptPath}' "$@"\n`, { mode: 0o755 });
  // A copy, not a link: while one link to a program runs, Windows deletes none of them.
  else if (!existsSync(program)) copyFileSync(launcher, program);
  return program;
}

/** Node with a script inside itself. It takes seconds to make, so it is kept for the next run. */
async function makeLauncher(): Promise<string> {
  const cache = path.resolve(import.meta.dirname, '../../node_modules/.cache');
  const made = path.join(cache, `launcher-${process.version}.exe`);
  if (existsSync(made)) return made;

  mkdirSync(cache, { recursive: true });
  const folder = mkdtempSync(path.join(cache, 'launcher-'));
  const inFolder = (name: string) => path.join(folder, name);
  writeFileSync(
    inFolder('main.cjs'),
    "require('node:module').createRequire(process.execPath)(process.execPath + '.cjs');",
  );
  const config = {
    main: inFolder('main.cjs'),
    output: inFolder('blob'),
    disableExperimentalSEAWarning: true,
  };
  writeFileSync(inFolder('config.json'), JSON.stringify(config));
  execFileSync(process.execPath, ['--experimental-sea-config', inFolder('config.json')], { stdio: 'ignore' });
  copyFileSync(process.execPath, inFolder('launcher.exe'));
  const { inject } = createRequire(import.meta.url)('postject');
  await inject(inFolder('launcher.exe'), 'NODE_SEA_BLOB', readFileSync(inFolder('blob')), {
    sentinelFuse: 'NODE_SEA_FUSE_fce680ab2cc467b6e072b8b5df1996b2',
  });
  // Another worker may have made it meanwhile.
  if (!existsSync(made)) linkSync(inFolder('launcher.exe'), made);
  rmSync(folder, { recursive: true, maxRetries: 5 });
  return made;
}
