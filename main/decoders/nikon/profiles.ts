// The colour profiles that come with the SDK. It reads them from a folder of the system only.
import { existsSync } from 'node:fs';
import { cp, readdir, readFile } from 'node:fs/promises';
import path from 'node:path';
import { runHelper } from '../../programs/index.ts';
import { NIKON_OUTPUT_COLOR_SPACE } from './renderOptions.ts';
import { nikonSdkHelper } from './sdkHelper.ts';

/**
 * What `getNikonOutputProfile` hands out: the bytes of the profile together with the path they
 * were read from.
 */
export interface NikonOutputProfile {
  colorSpace: typeof NIKON_OUTPUT_COLOR_SPACE;
  profilePath: string;
  profileData: Buffer;
}

const SRGB_PROFILE = 'NKsRGB.icm';

/**
 * A platform without an entry, such as Linux, gives undefined. The search for the output profile
 * then looks only beside the helper.
 */
const SYSTEM_FOLDERS: Partial<Record<NodeJS.Platform, string>> = {
  darwin: '/Library/Application Support/Nikon/Profiles',
  win32: path.win32.join(
    process.env.CommonProgramFiles ?? 'C:\\Program Files\\Common Files',
    'Nikon',
    'Profiles',
  ),
};

/**
 * Null when there is no helper program, since the folder is found by the helper's own location.
 */
function bundledFolder(): string | null {
  const helper = nikonSdkHelper();
  return helper && path.join(path.dirname(helper), 'Profiles');
}

/** The profile of the colours that the SDK renders in. */
export async function getNikonOutputProfile(): Promise<NikonOutputProfile | null> {
  // The system's copy wins over the bundled one. A folder that is null or undefined adds no
  // candidate.
  const profilePath = [SYSTEM_FOLDERS[process.platform], bundledFolder()]
    .flatMap((folder) => (folder ? path.join(folder, SRGB_PROFILE) : []))
    .find((candidate) => existsSync(candidate));
  if (!profilePath) return null;
  try {
    return { colorSpace: NIKON_OUTPUT_COLOR_SPACE, profilePath, profileData: await readFile(profilePath) };
  } catch (error) {
    console.warn('[nikon-sdk] read profile failed:', error);
    return null;
  }
}

/** Installs the profiles on macOS, where no installer has done it. Never fails. */
export async function ensureNikonProfiles(
  platform = process.platform,
  systemFolder = SYSTEM_FOLDERS[platform],
): Promise<void> {
  const source = platform === 'darwin' ? bundledFolder() : null;
  // NKsRGB.icm serves as the sign of a finished installation. Once it is there, later calls
  // neither list the source folder nor reach the administrator prompt.
  if (!source || !systemFolder || existsSync(path.join(systemFolder, SRGB_PROFILE))) return;
  try {
    const files = (await readdir(source))
      .filter((name) => /\.(icm|lns|nlc|nla)$/i.test(name) && !existsSync(path.join(systemFolder, name)))
      .map((name) => path.join(source, name));
    // The plain copy comes first because it needs no prompt. If it fails at any file, the whole
    // list goes to the administrator's copy, including files that were already copied.
    await copyInto(systemFolder, files).catch(() => copyAsAdministrator(systemFolder, files));
    console.log(`[nikon-sdk] installed ${files.length} colour profiles`);
  } catch (error) {
    console.warn('[nikon-sdk] the colour profiles could not be installed:', error);
  }
}

async function copyInto(folder: string, files: string[]): Promise<void> {
  // With `force: false`, a file that has appeared in the folder since the check is kept and raises
  // no error.
  for (const file of files) await cp(file, path.join(folder, path.basename(file)), { force: false });
}

/** The paths reach the script as arguments, and it quotes them for the shell. */
const COPY_SCRIPT = `on run paths
  set destination to quoted form of item 1 of paths
  set sources to ""
  repeat with source in rest of paths
    set sources to sources & quoted form of (source as text) & " "
  end repeat
  do shell script "/bin/mkdir -p " & destination & " && /bin/cp " & sources & destination with administrator privileges
end run`;

async function copyAsAdministrator(folder: string, files: string[]): Promise<void> {
  // The arguments after the script become `paths`: the destination first, then the sources. The 30
  // seconds include the time that the user takes to answer the password prompt.
  const run = await runHelper('/usr/bin/osascript', ['-e', COPY_SCRIPT, folder, ...files], {
    timeoutMs: 30_000,
  });
  // `runHelper` reports a failure in its result, so it is thrown here for `ensureNikonProfiles` to
  // log.
  if (!run.ok) throw new Error(run.error);
}
