import { messageOf } from '../../../common/base/errors.ts';
import { asObject } from '../../../common/base/json.ts';
import type { AppUpdateStatus } from '../../../common/shell/appUpdate.ts';
import { getAppUpdateConfig, isOfficialDownloadUrl, type ReleaseSites } from './releaseSites.ts';
import { compareVersions, isVersion } from './versions.ts';

interface Dependencies {
  readonly currentVersion: string;
  readonly platform: NodeJS.Platform;
  readonly sites: ReleaseSites;
  readonly fetch: (address: string, options: RequestInit) => Promise<Response>;
}

/** Asks the maker's site for the latest version. Never fails: a failure is in `error`. */
export async function checkForAppUpdate(dependencies: Dependencies): Promise<AppUpdateStatus> {
  const { currentVersion } = dependencies;
  try {
    const latest = await latestRelease(dependencies);
    const updateAvailable = compareVersions(latest.latestVersion, currentVersion) > 0;
    return { currentVersion, ...latest, updateAvailable };
  } catch (error) {
    return {
      currentVersion,
      latestVersion: null,
      downloadUrl: null,
      updateAvailable: false,
      error: messageOf(error),
    };
  }
}

async function latestRelease({ platform, sites, fetch }: Dependencies) {
  const { manifest } = getAppUpdateConfig(platform, sites);
  if (!isOfficialDownloadUrl(manifest, sites))
    throw new Error('This build has no address to ask for updates');

  const answer = await fetch(manifest, { cache: 'no-store', signal: AbortSignal.timeout(5000) });
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
  return parseAppUpdateManifest(await answer.json(), platform, sites);
}

function parseAppUpdateManifest(payload: unknown, platform: NodeJS.Platform, sites: ReleaseSites) {
  const { downloadPage } = getAppUpdateConfig(platform, sites);
  const { version, platform: madeFor = platform, downloadUrl } = asObject(payload) ?? {};
  if (!isVersion(version)) throw new Error('Invalid update manifest');
  if (madeFor !== platform) throw new Error('Update manifest platform mismatch');
  return {
    latestVersion: version,
    downloadUrl: isOfficialDownloadUrl(downloadUrl, sites) ? downloadUrl : downloadPage,
  };
}
