/*
 * Times a lens lookup as the window sees it: a probe answers the key of a candidate, and a second
 * call turns that key into a profile. Both calls count, and a lookup without a profile throws, so
 * a quick failure can't pass as a good time.
 */
import { inPage } from './application.ts';
import type { Figures } from './figure.ts';

/** The first probe starts the helper, which reads the database. */
const lookUp = `(async () => {
  const shot = { cameraMake: 'NIKON CORPORATION', cameraModel: 'NIKON Z 8', lensModel: 'NIKKOR Z 24-70mm f/4 S',
    focalLength: '30 mm', aperture: 'f/5.6', width: 8256, height: 5504 };
  await vexaAPI.editmodeLensfunProbe({ ...shot, lensModel: null });
  const start = performance.now();
  const { autoSelectedCandidateKey: candidateKey, error } = await vexaAPI.editmodeLensfunProbe(shot);
  const { profile } = await vexaAPI.editmodeLensfunResolve({ ...shot, candidateKey });
  if (!profile) throw new Error(error ?? 'The lens was not found');
  return (performance.now() - start) / 1000;
})()`;

export const figures = {
  lensProbe: {
    name: 'a lens is found and its map is in the window',
    atMost: 0.1,
    measure: async () => ({ value: await inPage(lookUp) }),
  },
} satisfies Figures;
