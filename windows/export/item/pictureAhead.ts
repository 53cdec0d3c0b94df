// Loads the picture of the next export into the window while the present one is drawn, encoded and written.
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
  // Where memory has room for only one decoded picture, the next one is not loaded before the present one is written.
  if ((await window.vexaAPI.editmodeCacheStats()).capacity < 2) return;
  dropPictureAhead();
  const picture = loadExportSource(plan);
  // A failure is reported when `takePicture` hands the picture out. If nobody takes it, the failure doesn't matter.
  picture.catch(() => {});
  ahead = { plan, picture };
}

/** Answers the picture that was loaded ahead. Loads it if there is none, or if the still's edit has changed since. */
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

/** Frees a picture's memory at once. The garbage collector would be late: it doesn't see how large a bitmap is. */
export function releasePicture({ source }: StillPicture): void {
  if ('close' in source) source.close();
}

const sourceOf = (plan: ExportPlan) => pick(plan, ['sourcePath', 'row', 'engine']);
