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
const args = [...signingArguments(), ...signInSchemeArguments(), ...process.argv.slice(2)];
execFileSync(process.execPath, ['node_modules/electron-builder/cli.js', ...args], { stdio: 'inherit' });

/** Apple silicon calls an application damaged that is not signed at all, so without a certificate it is signed ad hoc. */
function signingArguments(): string[] {
  const isNamed = process.argv.some((argument) => argument.includes('.mac.identity'));
  return process.platform !== 'darwin' || isNamed || hasCertificate() ? [] : ['-c.mac.identity=-'];
}

/** Looks where electron-builder does. */
function hasCertificate(): boolean {
  const { CSC_LINK, CSC_NAME, CSC_IDENTITY_AUTO_DISCOVERY } = process.env;
  if (CSC_LINK || CSC_NAME) return true;
  if (CSC_IDENTITY_AUTO_DISCOVERY === 'false') return false;
  const identities = execFileSync('/usr/bin/security', ['find-identity', '-v', '-p', 'codesigning']);
  return identities.includes('Developer ID Application:');
}

/** Declares the schemes through which these Adobe API keys sign in to Lightroom. Commas or blanks part the keys. */
function signInSchemeArguments(): string[] {
  const apiKeys = process.env.KIVOMA_ADOBE_API_KEYS?.match(/[^\s,]+/g);
  if (!apiKeys) return [];
  // An option counts as a list only when it is given more than once.
  return [LEGACY_CUSTOM_PROTOCOL, ...apiKeys.map(signInSchemeOf)].map(
    (scheme) => `-c.protocols.schemes=${scheme}`,
  );
}
