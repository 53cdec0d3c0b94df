import { access } from 'node:fs/promises';

/** The first clip beside a RAW clip that players can show, as cameras and editors name it; null when there is none. */
export async function findProxyVideo(rawFilePath: string): Promise<string | null> {
  const shot = rawFilePath.replace(/\.[^./\\]*$/, '');
  for (const suffix of ['.mp4', '.MP4', '.mov', '.MOV', '_proxy.mp4']) {
    const exists = await access(shot + suffix).then(
      () => true,
      () => false,
    );
    if (exists) return shot + suffix;
  }
  return null;
}
