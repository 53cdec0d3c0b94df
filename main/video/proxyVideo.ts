import { RAW_EXTENSIONS } from '../../common/library/mediaKinds.ts';
import { pathExists } from '../volumes/index.ts';

/** What takes the place of a RAW clip's extension, as cameras and editors name a proxy. */
const PROXY_ENDINGS = ['.mp4', '.MP4', '.mov', '.MOV', '_proxy.mp4'];

/** The first clip beside a RAW clip that players can show; null when there is none. */
export async function findProxyVideo(rawFilePath: string): Promise<string | null> {
  const shot = rawFilePath.replace(/\.[^./\\]*$/, '');
  for (const ending of PROXY_ENDINGS) if (await pathExists(shot + ending)) return shot + ending;
  return null;
}

/** The paths of the RAW clips that a file may be the proxy of, going by its name. */
export function possibleRawClipsOf(proxyPath: string): string[] {
  const extensions = RAW_EXTENSIONS.flatMap((extension) => [extension, extension.toUpperCase()]);
  return PROXY_ENDINGS.filter((ending) => proxyPath.endsWith(ending)).flatMap((ending) =>
    extensions.map((extension) => proxyPath.slice(0, -ending.length) + extension),
  );
}
