import { nameOf } from '../../common/base/paths.ts';
import { SingleFlight } from '../../common/base/singleFlight.ts';
import { type CubeLut, parseCubeFile } from '../../common/video/cubeLut.ts';
import { showAlert } from '../dialogs/index.ts';

/** By path, for as long as the window lives. */
export const lutCache = new Map<string, CubeLut>();
const loading = new SingleFlight<CubeLut | null>();

/** Null for a file that can't be read or is no LUT. That is not remembered: the next call tries again. */
export async function loadAndCacheLut(lutPath: string): Promise<CubeLut | null> {
  return lutCache.get(lutPath) ?? loading.run(lutPath, () => load(lutPath));
}

async function load(lutPath: string): Promise<CubeLut | null> {
  const lut = parseCubeFile((await window.vexaAPI.readLutFile(lutPath)) ?? '');
  if (lut) lutCache.set(lutPath, lut);
  return lut;
}

/** Loads a LUT before its choice takes effect, and tells the user when it can't be read. */
export async function loadChosenLut(lutPath: string): Promise<void> {
  if (await loadAndCacheLut(lutPath)) return;
  void showAlert({ text: (t) => t('lut.unreadable', { name: nameOf(lutPath) }) });
}
