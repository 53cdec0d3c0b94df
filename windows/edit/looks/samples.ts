/** Made by scripts/lookSamples.ts. */
const SAMPLES = import.meta.glob<string>('./picture-control-samples/*.jpg', {
  eager: true,
  query: '?no-inline',
  import: 'default',
});

const sampleOf = (key: string) => SAMPLES[`./picture-control-samples/${key}.jpg`];

/** The address of the picture that shows a look in the picker. An HLG look borrows that of its namesake. */
export function getPictureControlSampleSrc(key: string): string {
  return sampleOf(key.replace(/^hlg-/, '')) ?? sampleOf('standard') ?? '';
}
