// Makes the installers for this system in release/. Arguments are electron-builder's.
import { execFileSync } from 'node:child_process';
import { LEGACY_CUSTOM_PROTOCOL, signInSchemeOf } from '../main/lightroom/signInScheme.ts';
import { buildAll } from './build.ts';
import { fetchElectron } from './electron.ts';
import { writeNotices } from './notices.ts';

if (!(await fetchElectron())) {
  console.error('No installers without Electron: run this on a machine that can fetch it.');
  process.exit(1);
}
await buildAll();
await writeNotices();
const args = [...signInSchemeArguments(), ...process.argv.slice(2)];
execFileSync(process.execPath, ['node_modules/electron-builder/cli.js', ...args], { stdio: 'inherit' });

/** Declares the schemes through which these Adobe API keys sign in to Lightroom. Commas or blanks part the keys. */
function signInSchemeArguments(): string[] {
  const apiKeys = process.env.KIVOMA_ADOBE_API_KEYS?.match(/[^\s,]+/g);
  if (!apiKeys) return [];
  // An option counts as a list only when it is given more than once.
  return [LEGACY_CUSTOM_PROTOCOL, ...apiKeys.map(signInSchemeOf)].map(
    (scheme) => `-c.protocols.schemes=${scheme}`,
  );
}
