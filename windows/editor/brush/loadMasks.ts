import { uniq } from 'es-toolkit';
import { decodeMask, knownMask, type MaskedPicture } from '../../brush/index.ts';
import { watchEditor } from '../session/editorStore.ts';
import { useBrush } from './brushStore.ts';

/** Keeps the masks of the edit's regions at hand for this picture. Returns what stops it and lets them go. */
export function loadMasks(picture: MaskedPicture): () => void {
  let wanted: string[] = [];
  let isLoading = false;

  /** Loads one mask at a time: a rare kind of PNG takes as much memory as the picture for a moment. */
  async function loadMissing() {
    const maskPng = wanted.find((each) => !useBrush.getState().masks.has(each));
    if (maskPng === undefined || isLoading) return;
    isLoading = true;
    const mask = await decodeMask(maskPng, picture).catch((error) => {
      console.warn('[brush-repair] a stored mask is unreadable:', error);
      return 'unreadable' as const;
    });
    isLoading = false;
    if (wanted.includes(maskPng))
      useBrush.setState(({ masks }) => ({ masks: new Map(masks).set(maskPng, mask) }));
    void loadMissing();
  }

  function want(maskPngs: string[]) {
    wanted = uniq(maskPngs).filter((maskPng) => maskPng !== '');
    const atHand = wanted.flatMap((maskPng) => {
      const mask = useBrush.getState().masks.get(maskPng) ?? knownMask(maskPng, picture);
      return mask ? [[maskPng, mask] as const] : [];
    });
    useBrush.setState({ masks: new Map(atHand) });
    void loadMissing();
  }

  const stop = watchEditor(
    ({ edit }) => [edit.brushRepair.regions],
    ({ edit }) => want(edit.brushRepair.regions.map(({ maskPng }) => maskPng)),
  );
  return () => {
    stop();
    want([]);
  };
}
