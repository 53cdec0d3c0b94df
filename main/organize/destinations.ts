import path from 'node:path';
import { memoize } from 'es-toolkit';
import type { TransferChannelPlan } from '../../common/organize/transfer.ts';
import { ensureFolder } from '../files/index.ts';
import { type HeldRoot, holdUnlessAway, recognizeFolder } from '../folders/index.ts';
import { ShotNames } from '../scan/index.ts';
import { rootOf } from '../store/index.ts';
import { validateRegisteredDest, validateSameVolume } from './validateDestination.ts';

/** The destination that a plan was made for: the folder that holds the year's. */
export const destFolderOf = ({ destPath }: TransferChannelPlan) => path.resolve(destPath, '../../..');

export const notAvailable = (root: string) =>
  `Destination is not available. Check that its disk is connected: ${root}`;

/** The folders that one run writes to. Plans come from windows and can be old, so each is checked again. */
export class Destinations implements AsyncDisposable {
  readonly names = new ShotNames();
  readonly #roots = new Map<string, Promise<HeldRoot | null>>();
  readonly #recognizeSource = memoize(recognizeFolder);
  readonly #ensureFolder = memoize(async (folder: string) => {
    await ensureFolder(folder, rootOf(folder)?.folderPath);
    await recognizeFolder(folder);
  });

  /** Makes the month's folder of a plan. Fails when nothing may be written there. */
  async prepare(sourcePath: string, plan: TransferChannelPlan): Promise<void> {
    const { destPath, yyyymm, channel } = plan;
    const destFolder = destFolderOf(plan);
    const isInMonth =
      /^\d{4}\/\d{2}$/.test(yyyymm) && destPath === path.join(destFolder, yyyymm, path.basename(destPath));
    if (!isInMonth) throw new Error(`Destination is not in a yyyy/mm folder: ${destPath}`);
    const allowed =
      channel === 'drive'
        ? validateSameVolume(path.dirname(sourcePath), destFolder)
        : validateRegisteredDest(destFolder);
    if (!allowed.ok) throw new Error(allowed.error);
    await this.assertMounted(plan);
    if (channel === 'drive') await this.#recognizeSource(path.dirname(sourcePath));
    await this.#ensureFolder(path.dirname(destPath));
  }

  /**
   * Fails when the destination's disk is not mounted. Files would then land in its place on the system's disk, and be
   * hidden when the right disk is back.
   */
  async assertMounted({ channel, destPath }: TransferChannelPlan): Promise<void> {
    // A move stays on the volume of its source.
    if (channel === 'drive') return;
    const root = rootOf(destPath);
    if (!root) throw new Error(notAvailable(destPath));
    const held = this.#roots.get(root.folderPath) ?? holdUnlessAway(root);
    this.#roots.set(root.folderPath, held);
    if (!(await held)?.isThere()) throw new Error(notAvailable(root.folderPath));
  }

  async [Symbol.asyncDispose](): Promise<void> {
    // Letting go of a disk that was pulled may fail, and must not cost the run its report.
    await Promise.allSettled(Array.from(this.#roots.values(), async (held) => (await held)?.release()));
  }
}
