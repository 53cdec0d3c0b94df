import { access } from 'node:fs/promises';

/** The first clip beside a RAW clip that players can show, as cameras and editors name it; null when there is none. */
export async function findProxyVideo(rawFilePath: string): Promise<string | null> {
  const shot = rawFilePath.replace(/\.[^./\\]*$/, '');
  for (const ending of ['.mp4', '.MP4', '.mov', '.MOV', '_proxy.mp4']) {
    const isThere = await access(shot + ending).then(
      () => true,
      () => false,
    );
    if (isThere) return shot + ending;
  }
  return null;
}
