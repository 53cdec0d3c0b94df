// The picture of the next item comes into the window while this one is drawn, encoded and written.
import { isEqual, pick } from 'es-toolkit';
import type { StillPicture } from '../../edit/index.ts';
import type { ExportPlan } from './plan.ts';
import { loadExportSource } from './source.ts';

interface PictureAhead {
  plan: ExportPlan;
  picture: Promise<StillPicture>;
}

let ahead: PictureAhead | null = null;

export async function loadPictureAhead(plan: ExportPlan): Promise<void> {
  // Where there is room for one decoded picture, a second one waits until the first has been written.
  if ((await window.vexaAPI.editmodeCacheStats()).capacity < 2) return;
  dropPictureAhead();
  const picture = loadExportSource(plan);
  // Only who takes it has to know of a failure.
  picture.catch(() => {});
  ahead = { plan, picture };
}

/** The one that has come ahead, unless the still's edit has changed since. */
export function takePicture(plan: ExportPlan): Promise<StillPicture> {
  const taken = ahead;
  if (taken && isEqual(sourceOf(taken.plan), sourceOf(plan))) {
    ahead = null;
    return taken.picture;
  }
  dropPictureAhead();
  return loadExportSource(plan);
}

export function dropPictureAhead(): void {
  ahead?.picture.then(releasePicture, () => {});
  ahead = null;
}

/** The garbage collector doesn't see how large a bitmap is. */
export function releasePicture({ source }: StillPicture): void {
  if ('close' in source) source.close();
}

const sourceOf = (plan: ExportPlan) => pick(plan, ['sourcePath', 'row', 'engine']);
